import { painted } from '../painted'

/** A popup of the control kit, with the veil that it lays over the page. */
export interface VeiledPopup {
  veil: HTMLElement
  popup: HTMLElement
  /** It is on its way out. */
  isClosing: boolean
}

/** Those in sight, the topmost last. */
export function visiblePopups(): VeiledPopup[] {
  return [...document.querySelectorAll<HTMLElement>('.van-overlay')]
    .flatMap((veil) => {
      const popup = veil.nextElementSibling
      if (!(popup instanceof HTMLElement) || !popup.matches('.van-popup')) return []
      if (!isVisible(veil) || !isVisible(popup)) return []
      return { veil, popup, isClosing: veil.matches('.van-fade-leave-active') }
    })
    .toSorted((one, other) => heightOf(one.veil) - heightOf(other.veil))
}

/** What is higher lies on top. */
export function heightOf(element: HTMLElement): number {
  return Number.parseInt(getComputedStyle(element).zIndex, 10) || 0
}

function isVisible(element: HTMLElement): boolean {
  const { display, visibility } = getComputedStyle(element)
  return display !== 'none' && visibility !== 'hidden'
}

/**
 * Calls back whenever popups have opened or closed, for as long as the page lives. By then the change can be seen:
 * whoever looks at the page earlier has the browser lay it out twice.
 */
export function watchPopups(onChange: () => void): void {
  let isWaiting = false
  const observer = new MutationObserver(async () => {
    observeVeils()
    if (isWaiting) return
    isWaiting = true
    await painted()
    isWaiting = false
    onChange()
  })
  observer.observe(document.body, { childList: true })
  observeVeils()

  /** The kit keeps them in the page and hides them. */
  function observeVeils() {
    for (const veil of document.querySelectorAll('body > .van-overlay')) {
      observer.observe(veil, { attributeFilter: ['class', 'style'] })
    }
  }
}
