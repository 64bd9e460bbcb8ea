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
  prefetchScreens()
}

/**
 * The build names the files in the page. They are only fetched, not run: a failed import would reload
 * the page, and a failed link does nothing.
 */
function prefetchScreens(): void {
  // The offline worker has them all.
  if (navigator.serviceWorker?.controller) return
  const files = document.querySelector<HTMLMetaElement>('meta[name="later-files"]')?.content
  for (const file of files?.split(' ') ?? []) {
    const link = document.createElement('link')
    if (!link.relList.supports('prefetch')) return
    link.rel = 'prefetch'
    link.as = file.endsWith('.css') ? 'style' : 'script'
    link.crossOrigin = ''
    link.href = file
    // An import doesn't ask for what a link of the page names already.
    for (const end of ['load', 'error']) link.addEventListener(end, () => link.remove())
    document.head.append(link)
  }
}
