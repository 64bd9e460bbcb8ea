import type { ArchiveEntry } from '@/core/archive/openArchive'
import { dirName, fileExtension, isJunkPath } from '@/core/archive/paths'
import { typedBlob } from '@/core/archive/typedBlob'
import { readSkinZip } from './readSkinZip'
import { type SkinCandidate, unreadableArchive } from './skinCandidate'
import { SKIN_FILES_MAX, limitSkinFiles } from './skinFilesLimit'

/**
 * Files as the user chose them: those of a folder keep their places in it, others get a folder of that name. An archive
 * that can't be read joins `unreadable`; only when there is nothing else does it throw.
 */
export async function collectSkinFiles(
  files: readonly File[],
  rootName = 'skin',
  unreadable: SkinCandidate[] = [],
): Promise<ArchiveEntry[]> {
  const collected: ArchiveEntry[] = []
  let failure: unknown
  for (const file of files) {
    const path = file.webkitRelativePath || `${rootName}/${file.name}`
    if (isJunkPath(path)) continue
    if (fileExtension(file.name) !== 'zip') {
      const read = async () => (file.type ? file : typedBlob(file, file.name))
      collected.push({ path, size: file.size, read })
    } else if (collected.length <= SKIN_FILES_MAX) {
      try {
        collected.push(...(await listZipInPlace(file)))
      } catch (error) {
        unreadable.push(unreadableArchive(file, error))
        failure = error
      }
    }
  }
  if (failure && collected.length === 0) throw failure
  return limitSkinFiles(collected)
}

/** Archives of one name in different folders are different packs. */
async function listZipInPlace(file: File): Promise<ArchiveEntry[]> {
  const folder = dirName(file.webkitRelativePath || '')
  const entries = await readSkinZip(file)
  return folder ? entries.map((entry) => ({ ...entry, path: `${folder}/${entry.path}` })) : entries
}
