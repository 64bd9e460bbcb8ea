/** Whether pictures can be put on the clipboard here. */
export function canCopyImage(): boolean {
  return typeof ClipboardItem === 'function' && typeof navigator.clipboard?.write === 'function'
}

/** The picture may still be on its way: some browsers allow copying only right at the tap. */
export function copyImage(image: Promise<Blob>): Promise<void> {
  return navigator.clipboard.write([new ClipboardItem({ 'image/png': image })])
}

/** "qivora_20260131_142305.png", by local time. */
export function imageFileName(now: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const date = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(twoDigits).join('')
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join('')
  return `qivora_${date}_${time}.png`
}
