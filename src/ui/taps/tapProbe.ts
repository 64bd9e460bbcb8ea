/*
 * Follows one press at a time, from the pointer going down until shortly after its release.
 * Meanwhile a mutation observer gathers clickable elements that were added or lost an inline
 * `display: none`. Two timers start from the release: the first reports what was gathered, the
 * second, for touches only, that no click came. The listeners and the observer share the current
 * press and the time of the last click.
 */
import { collectClickables, describeElement } from './clickableElements'

/** How long after the release newly shown elements still belong to a press. */
const TAP_PROBE_WINDOW_MS = 50
/** How long after the release a click may still come. */
const TAP_CLICK_WAIT_MS = 600

interface Press {
  id: number
  type: string
  until: number
  found: Set<Element>
  target: EventTarget | null
}

export function tapProbeRequested(): boolean {
  try {
    return localStorage.getItem('qvo.tapProbe') === '1'
  } catch {
    // Reading the storage can throw, for example where the browser blocks it; the probe then
    // counts as not requested.
    return false
  }
}

/**
 * Reports on the console the taps during which clickable elements appeared, which a touch browser
 * may take for a hover, and the touches that never became a click. Changes nothing on the page.
 * Returns the function that ends it.
 */
export function installTapProbe(page: Document = document): () => void {
  if (typeof MutationObserver === 'undefined') return () => {}

  let press: Press | undefined
  let lastClickAt = -Infinity

  const observer = new MutationObserver((changes) => {
    // Changes outside a press, or later than 50 ms after its release, don't count.
    if (!press || performance.now() > press.until) return
    for (const change of changes) {
      for (const node of change.addedNodes) collectClickables(node, press.found)
      if (change.type === 'attributes' && wasUnhidden(change)) {
        collectClickables(change.target, press.found)
      }
    }
  })

  function pressDown(event: PointerEvent): void {
    if (!event.isPrimary) return
    const { pointerId: id, pointerType: type, target } = event
    // The end is open while the finger is down; the release sets it.
    press = { id, type, until: Infinity, found: new Set(), target }
  }

  function pressUp(event: PointerEvent): void {
    const released = press
    if (!released || released.id !== event.pointerId) return
    const releasedAt = performance.now()
    released.until = releasedAt + TAP_PROBE_WINDOW_MS
    // The timers hold on to the released press, because a new one may take its place in `press`
    // meanwhile.
    setTimeout(() => {
      reportAppeared(released)
      if (released.type === 'touch' && lastClickAt < releasedAt) {
        // The first 50 ms have passed already, so 550 remain of the 600.
        const rest = TAP_CLICK_WAIT_MS - TAP_PROBE_WINDOW_MS
        setTimeout(() => lastClickAt < releasedAt && reportNoClick(released), rest)
      }
      // A quick second tap has already put its own press here, which must survive.
      if (press === released) press = undefined
    }, TAP_PROBE_WINDOW_MS)
  }

  function pressCancelled(event: PointerEvent): void {
    if (press?.id === event.pointerId) press = undefined
  }

  function clicked(): void {
    lastClickAt = performance.now()
  }

  // One signal takes off all four listeners.
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  page.addEventListener('pointerdown', pressDown, options)
  page.addEventListener('pointerup', pressUp, options)
  page.addEventListener('pointercancel', pressCancelled, options)
  page.addEventListener('click', clicked, options)
  observer.observe(page, {
    subtree: true,
    childList: true,
    attributeFilter: ['style'],
    attributeOldValue: true,
  })

  return () => {
    observer.disconnect()
    listening.abort()
  }
}

/**
 * An old style of `display: none` and a new one without it counts. This needs the old value, which
 * the observer has to ask for.
 */
function wasUnhidden(change: MutationRecord): boolean {
  const hidden = /display:\s*none/
  if (!(change.target instanceof Element) || !hidden.test(change.oldValue ?? '')) return false
  return !hidden.test(change.target.getAttribute('style') ?? '')
}

function reportAppeared({ found, type, target }: Press): void {
  if (found.size === 0) return
  console.warn(
    '[tapProbe] 按下期间冒出可点击元素（iOS 会把这次点按当成悬停）',
    Array.from(found, describeElement),
    { pointerType: type, target: describeTarget(target) },
  )
}

function reportNoClick({ target }: Press): void {
  console.warn('[tapProbe] 这次点按没有收到 click', describeTarget(target))
}

function describeTarget(target: EventTarget | null): string {
  return target instanceof Element ? describeElement(target) : ''
}
