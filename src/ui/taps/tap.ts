import type { App, Directive } from 'vue'

/** What an element does when it is tapped. */
export type TapHandler = (event: MouseEvent, element: Element) => unknown

declare module 'vue' {
  interface GlobalDirectives {
    vTap: Directive<Element, TapHandler | undefined>
    vTapRoot: Directive<HTMLElement, void>
  }
}

declare global {
  interface Element {
    __qvoTap?: TapHandler | null
  }
  interface Event {
    /** The tap root that last carried this event to its handlers. */
    __qvoTapRoot?: Element
  }
}

/**
 * Calls the handlers between the clicked element and the root, innermost first. An outer root goes
 * on where an inner one stopped, so that each handler runs once.
 */
export function dispatchTap(event: MouseEvent, root: Element): void {
  const start = event.__qvoTapRoot ?? event.target
  event.__qvoTapRoot = root
  let element = start instanceof Element ? start : null
  while (element && element !== root) {
    const handler = element.__qvoTap
    if (handler) {
      if (element.getAttribute('aria-disabled') === 'true') return
      handler(event, element)
      // The only trace that stopPropagation leaves on an event.
      if (event.cancelBubble) return
    }
    element = element.parentElement
  }
}

/** What answers these keys by itself, or takes a blank as text. */
const WITH_OWN_KEYS = 'button, a, input, textarea, select'

/** Gives all other elements their keys. */
function clickByKey(event: KeyboardEvent): void {
  // Another root has already turned this press into a click.
  if (event.defaultPrevented) return
  if (event.key !== 'Enter' && event.key !== ' ') return
  const target = event.target
  if (!(target instanceof HTMLElement) || !target.__qvoTap || target.matches(WITH_OWN_KEYS)) return
  event.preventDefault()
  target.click()
}

function clickInRoot(event: MouseEvent): void {
  if (event.currentTarget instanceof Element) dispatchTap(event, event.currentTarget)
}

/** Makes the element hear the taps of everything inside it. */
export function addTapRoot(element: HTMLElement): void {
  element.dataset.tapRoot = ''
  element.addEventListener('click', clickInRoot)
  element.addEventListener('keydown', clickByKey)
}

function removeTapRoot(element: HTMLElement): void {
  element.removeEventListener('click', clickInRoot)
  element.removeEventListener('keydown', clickByKey)
}

function setHandler(element: Element, { value }: { value: TapHandler | undefined }): void {
  element.__qvoTap = value
}

const tap: Directive<Element, TapHandler | undefined> = {
  mounted: setHandler,
  updated: setHandler,
  beforeUnmount(element) {
    element.__qvoTap = null
  },
}

const tapRoot: Directive<HTMLElement, void> = {
  mounted: addTapRoot,
  beforeUnmount: removeTapRoot,
}

export function installTapDirectives(app: App): void {
  app.directive('tap', tap)
  app.directive('tap-root', tapRoot)
}
