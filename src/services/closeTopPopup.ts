import { visiblePopups } from '@/ui/popups/openPopups'

/** Closes the control kit's popup or dialog that lies on top; answers whether there was one. */
export function closeTopPopup(): boolean {
  const top = visiblePopups().at(-1)
  if (!top) return false
  const cancel = top.popup.querySelector<HTMLElement>('[data-cancel]')
  const target = cancel ?? top.veil
  target.click()
  return true
}
