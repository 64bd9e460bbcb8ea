/** Closes the control kit's popup or dialog that lies on top; answers whether there was one. */
export function closeTopPopup(): boolean {
  let top: { overlay: HTMLElement; popup: HTMLElement; order: number } | null = null
  for (const overlay of document.querySelectorAll<HTMLElement>('.van-overlay')) {
    const popup = overlay.nextElementSibling
    if (!(popup instanceof HTMLElement) || !popup.matches('.van-popup')) continue
    if (!isVisible(overlay) || !isVisible(popup)) continue

    const order = Number.parseInt(getComputedStyle(overlay).zIndex, 10) || 0
    if (!top || order >= top.order) top = { overlay, popup, order }
  }
  if (!top) return false

  const cancel = top.popup.querySelector<HTMLElement>('.van-dialog__cancel, [data-cancel]')
  const target = cancel ?? top.overlay
  target.click()
  return true
}

function isVisible(element: HTMLElement): boolean {
  const { display, visibility } = getComputedStyle(element)
  return display !== 'none' && visibility !== 'hidden'
}
