import type { Collection } from '@/core/records/collection'
import { translate } from '@/locales'
import { moveReview } from '@/locales/messages/gui/moveReview'

const DEFAULT_NOTEBOOK_TITLES: readonly string[] = moveReview.study.defaultFolderName

/** The title to show. A notebook that still has its first name shows it in the user's language. */
export function collectionTitle(
  collection: Partial<Pick<Collection, 'title' | 'kind'>> | null | undefined,
): string {
  const { title = '', kind } = collection ?? {}
  const isDefault = kind === 'study' && DEFAULT_NOTEBOOK_TITLES.includes(title.trim())
  return isDefault ? translate('gui.study.defaultFolderName') : title
}
