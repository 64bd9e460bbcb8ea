/**
 * The text may still be on its way: some browsers allow copying only right at the tap. One that doesn't
 * come fails in its own words, not in the clipboard's.
 */
export async function copyText(text: Promise<string>): Promise<void> {
  await Promise.all([text, write(text)])
}

async function write(text: Promise<string>): Promise<void> {
  if (typeof ClipboardItem !== 'function') return navigator.clipboard.writeText(await text)
  const blob = text.then((value) => new Blob([value], { type: 'text/plain' }))
  return navigator.clipboard.write([new ClipboardItem({ 'text/plain': blob })])
}
