/*
 * Turns a picked folder into import entries: it walks the tree through the folder access, refuses
 * it where the walk was incomplete or found nothing, and gives each entry a way to read its bytes
 * later.
 */
import { translate } from '@/locales'
import { LibraryError } from '@/services/records/libraryError'
import { type PickedFolder, folderAccess } from '../files/folderRoots'
import { walkRecordFolder } from '../files/walkRecordFolder'
import type { ImportEntry } from './importEntry'

/** The games of a folder of this device. A tree that can't be seen whole isn't imported in part. */
export async function scanFolder({
  root,
  path: start = '',
  name,
}: PickedFolder): Promise<ImportEntry[]> {
  const access = folderAccess()
  const { files, truncated, failedDirs } = await walkRecordFolder(async (path) => {
    // An empty path falls back to the picked start folder, so a walk can begin below the root.
    const { items } = await access.list({ root: root.id, path: path || start })
    return items
  })
  if (truncated || failedDirs > 0) {
    throw new LibraryError(translate('recordsUi.importDialog.folderTooLarge'))
  }
  if (files.length === 0) throw new LibraryError(translate('library.folderNoRecords'))
  return files.map((file) => ({
    name: file.name,
    directories: [name || root.name, ...file.relativeDirs],
    // Runs only when the import reaches this entry, so access to the root has to last until then.
    async read() {
      const { bytes } = await access.read({ root: root.id, path: file.path })
      return new File([new Uint8Array(bytes)], file.name)
    },
  }))
}
