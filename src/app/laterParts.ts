import { idleMoment } from '@/board/idleMoment'
import { loadAllLanguages } from '@/locales'
import { firstScreenShown } from '@/services/firstScreen'

/** Fetches after the first screen what should be there when somebody asks for it. */
export async function loadLaterParts(): Promise<void> {
  await firstScreenShown
  await idleMoment()
  // What doesn't come now is fetched when it is wanted.
  await loadAllLanguages().catch(() => {})
}
