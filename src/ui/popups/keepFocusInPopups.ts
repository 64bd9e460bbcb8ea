import { heightOf, type VeiledPopup, visiblePopups, watchPopups } from './openPopups'

/**
 * What lies under the topmost popup can be neither reached nor read until that closes. Then the focus
 * returns to where it was.
 */
export function keepFocusInPopups(): void {
  let open: HTMLElement[] = []
  /** What had the focus when popups opened. */
  const before: (EventTarget | null)[] = []
  let left: EventTarget | null = null
  document.addEventListener('focusout', ({ target }) => (left = target))
  document.addEventListener('focusin', ({ target }) => {
    // Older browsers let it in where everything is closed off.
    const isClosedOff = target instanceof Element && target.closest('[inert]') !== null
    if (isClosedOff) open.at(-1)?.focus({ preventScroll: true })
  })

  watchPopups(() => {
    const popups = visiblePopups()
    const top = popups.findLast(({ isClosing }) => !isClosing)
    const hasOpened = top !== undefined && !open.includes(top.popup)
    open = popups.flatMap(({ popup, isClosing }) => (isClosing ? [] : popup))
    // It may have taken the focus by now.
    if (hasOpened) before.push(top.popup.matches(':focus-within') ? left : document.activeElement)

    closeOff(popups, top)
    if (hasOpened) takeFocus(top.popup)
    else giveFocusBack()
    if (!top) before.length = 0
  })

  /** Something may have gone with the popup in which it stood. What still lies under one has to wait. */
  function giveFocusBack() {
    while (isFocusLost() && before.length > 0) {
      const element = before.at(-1)
      if (element instanceof Element && element.isConnected && element.closest('[inert]')) return
      before.pop()
      if (element instanceof HTMLElement) element.focus({ preventScroll: true })
    }
  }
}

function closeOff(popups: readonly VeiledPopup[], top: VeiledPopup | undefined): void {
  const closing = new Set(popups.flatMap(({ popup, isClosing }) => (isClosing ? popup : [])))
  const ground = top ? heightOf(top.veil) : 0
  // All are measured before any is changed, or the page would be styled anew for each.
  const places = [...document.body.children].flatMap((element) =>
    element instanceof HTMLElement
      ? { element, isInert: closing.has(element) || heightOf(element) < ground }
      : [],
  )
  for (const { element, isInert } of places) element.toggleAttribute('inert', isInert)
}

/** The popup may have something better to begin with; it says so a moment later. */
function takeFocus(popup: HTMLElement): void {
  popup.tabIndex = -1
  if (!popup.contains(document.activeElement)) popup.focus({ preventScroll: true })
}

function isFocusLost(): boolean {
  const { activeElement, body } = document
  return !activeElement || activeElement === body || activeElement.closest('[inert]') !== null
}
