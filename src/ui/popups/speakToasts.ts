import { setToastDefaultOptions } from 'vant'

/** Has screen readers hear the control kit's messages: what appears in this part of the page is read out. */
export function speakToasts(): void {
  const region = document.createElement('div')
  region.className = 'messages'
  region.role = 'status'
  document.body.append(region)
  // The kit would have each message be a dialog.
  const plainWords = { role: undefined, tabindex: undefined }
  setToastDefaultOptions({ ...plainWords, teleport: region })
}
