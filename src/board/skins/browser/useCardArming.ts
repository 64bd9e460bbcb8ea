import { onScopeDispose, reactive, watch } from 'vue'

/** How far below the visible part a card begins to draw. */
const AHEAD = '0px 0px 30% 0px'
const CARDS_PER_FRAME = 2

/**
 * A card's picture is a whole board with its pieces. So it is drawn only once the card comes near the
 * visible part of its list, and not many at once; never while `isReady` says that something else moves.
 */
export function useCardArming(getList: () => Element | null, isReady: () => boolean) {
  const armed = reactive(new Set<string>())
  const waiting = new Set<string>()
  const nameOf = new WeakMap<Element, string>()
  let observer: IntersectionObserver | undefined
  let frame: number | undefined

  function observe(card: Element, name: string): void {
    if (armed.has(name)) return
    nameOf.set(card, name)
    observer ??= new IntersectionObserver(queueVisible, { root: getList(), rootMargin: AHEAD })
    observer.observe(card)
  }

  function queueVisible(entries: readonly IntersectionObserverEntry[]): void {
    for (const { isIntersecting, target } of entries) {
      const name = nameOf.get(target)
      if (!isIntersecting || name === undefined) continue
      observer?.unobserve(target)
      waiting.add(name)
    }
    armInNextFrame()
  }

  function armInNextFrame(): void {
    if (waiting.size === 0 || !isReady()) return
    frame ??= requestAnimationFrame(() => {
      frame = undefined
      for (const name of [...waiting].slice(0, CARDS_PER_FRAME)) {
        waiting.delete(name)
        armed.add(name)
      }
      armInNextFrame()
    })
  }

  watch(isReady, armInNextFrame)
  onScopeDispose(() => {
    observer?.disconnect()
    if (frame !== undefined) cancelAnimationFrame(frame)
  })

  return {
    isArmed: (name: string): boolean => armed.has(name),
    observe,
    forget: (card: Element): void => observer?.unobserve(card),
  }
}
