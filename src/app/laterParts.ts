import { loadRouteLocation, type Router } from 'vue-router'
import { idleMoment } from '@/board/idleMoment'
import { loadAllLanguages } from '@/locales'
import { firstScreenShown } from '@/services/firstScreen'
import { prepareParts } from '@/ui/laterPart'

/** Their files are among those that the build names. */
const LATER_SCREENS = ['/records', '/records/all', '/records/collection/0', '/study', '/settings']

/** Fetches after the first screen what should be there when somebody asks for it. */
export async function loadLaterParts(router: Router): Promise<void> {
  await firstScreenShown
  await idleMoment()
  // What doesn't come now is fetched when it is wanted.
  await loadAllLanguages().catch(() => {})
  await idleMoment()
  if (!(await runLaterFiles())) return
  prepareParts()
  for (const path of LATER_SCREENS) void loadRouteLocation(router.resolve(path))
}

/**
 * The build names the files in the page. They run before they are wanted, so that a tap only has to draw. Answers
 * whether all of them did: if a screen's own import fails, the page is loaded anew, and here nothing happens.
 */
async function runLaterFiles(): Promise<boolean> {
  const named = document.querySelector<HTMLMetaElement>('meta[name="later-files"]')?.content
  const files = named?.split(' ') ?? []
  // The offline worker has them all.
  if (!navigator.serviceWorker?.controller) {
    const arrivals = await Promise.all(files.map((file) => follow('prefetch', file)))
    if (arrivals.includes(false)) return false
  }
  for (const file of files) {
    await idleMoment()
    const isRun = isStyle(file) ? await follow('stylesheet', file) : await run(file)
    if (!isRun) return false
  }
  return files.length > 0
}

const run = (file: string) =>
  import(/* @vite-ignore */ file).then(
    () => true,
    () => false,
  )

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
