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
  const queue = new Set<string>()
  const nameOf = new WeakMap<Element, string>()
  let observer: IntersectionObserver | undefined
  let frame: number | undefined

  function observeCard(card: Element, name: string): void {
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
      queue.add(name)
    }
    pumpArm()
  }

  function pumpArm(): void {
    if (queue.size === 0 || !isReady()) return
    frame ??= requestAnimationFrame(() => {
      frame = undefined
      if (!isReady()) return
      for (const name of [...queue].slice(0, CARDS_PER_FRAME)) {
        queue.delete(name)
        armed.add(name)
      }
      pumpArm()
    })
  }

  watch(isReady, pumpArm)
  onScopeDispose(() => {
    observer?.disconnect()
    if (frame !== undefined) cancelAnimationFrame(frame)
  })

  return {
    isArmed: (name: string): boolean => armed.has(name),
    observeCard,
    forgetCard: (card: Element): void => observer?.unobserve(card),
  }
}
