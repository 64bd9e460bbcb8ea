import { idleMoment } from '@/board/idleMoment'
import { loadAllLanguages } from '@/locales'
import { firstScreenShown } from '@/services/firstScreen'

/** Fetches after the first screen what should be there when somebody asks for it. */
export async function loadLaterParts(): Promise<void> {
  await firstScreenShown
  await idleMoment()
  // What doesn't come now is fetched when it is wanted.
  await loadAllLanguages().catch(() => {})
  await idleMoment()
  await prepareScreens()
}

/**
 * The build names the files in the page. Those that come run before they are wanted, so that a tap only has to draw.
 * If a screen's own import fails, the page is loaded anew; here nothing happens.
 */
async function prepareScreens(): Promise<void> {
  const named = document.querySelector<HTMLMetaElement>('meta[name="later-files"]')?.content
  const files = named?.split(' ') ?? []
  // The offline worker has them all.
  const isThere = navigator.serviceWorker?.controller
    ? files.map(() => true)
    : await Promise.all(files.map((file) => follow('prefetch', file)))
  for (const file of files.filter((_, i) => isThere[i])) {
    await idleMoment()
    if (isStyle(file)) await follow('stylesheet', file)
    else await import(/* @vite-ignore */ file).catch(() => {})
  }
}

const isStyle = (file: string) => file.endsWith('.css')

/** Answers whether the file came. */
async function follow(rel: 'prefetch' | 'stylesheet', file: string): Promise<boolean> {
  const link = document.createElement('link')
  if (!link.relList.supports(rel)) return false
  link.rel = rel
  if (rel === 'prefetch') link.as = isStyle(file) ? 'style' : 'script'
  link.crossOrigin = ''
  link.href = file
  document.head.append(link)
  const isThere = await new Promise<boolean>((resolve) => {
    link.addEventListener('load', () => resolve(true))
    link.addEventListener('error', () => resolve(false))
  })
  // An import doesn't ask for what a link of the page names already.
  if (rel === 'prefetch' || !isThere) link.remove()
  return isThere
}
