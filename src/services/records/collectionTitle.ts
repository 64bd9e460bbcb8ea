import type { Collection } from '@/core/records/collection'
import { translate } from '@/locales'
import { defaultNotebookTitle } from '@/locales/messages/gui/defaultNotebookTitle'

/** The title to show. A notebook that still has its first name shows it in the user's language. */
export function collectionTitle(
  collection: Partial<Pick<Collection, 'title' | 'kind'>> | null | undefined,
): string {
  const { title = '', kind } = collection ?? {}
  const isDefault = kind === 'study' && defaultNotebookTitle.includes(title.trim())
  return isDefault ? translate('gui.study.defaultFolderName') : title
}
