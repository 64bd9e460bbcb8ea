const RELEASE_DELAY_MS = 1000

/** Saves the data as a download of the page. */
export function downloadBlob(data: Blob, fileName: string): void {
  const url = URL.createObjectURL(data)
  const link = document.createElement('a')
  link.href = url
  link.download = fileName
  link.click()
  // Some browsers begin to read the address only after the click has been handled.
  setTimeout(() => URL.revokeObjectURL(url), RELEASE_DELAY_MS)
}
