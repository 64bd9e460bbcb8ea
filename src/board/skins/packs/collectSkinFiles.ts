import type { ArchiveEntry } from '@/core/archive/openArchive'
import { dirName, fileExtension, isJunkPath } from '@/core/archive/paths'
import { typedBlob } from '@/core/archive/typedBlob'
import { readSkinZip } from './readSkinZip'
import { SKIN_FILES_MAX, limitSkinFiles } from './skinFilesLimit'

/** Files as the user chose them: those of a folder keep their places in it, others get a folder of that name. */
export async function collectSkinFiles(
  files: readonly File[],
  rootName = 'skin',
): Promise<ArchiveEntry[]> {
  const collected: ArchiveEntry[] = []
  for (const file of files) {
    const path = file.webkitRelativePath || `${rootName}/${file.name}`
    if (isJunkPath(path)) continue
    if (fileExtension(file.name) !== 'zip') {
      const read = async () => (file.type ? file : typedBlob(file, file.name))
      collected.push({ path, size: file.size, read })
    } else if (collected.length <= SKIN_FILES_MAX) {
      collected.push(...(await listZipInPlace(file)))
    }
  }
  return limitSkinFiles(collected)
}

/** Archives of one name in different folders are different packs. */
async function listZipInPlace(file: File): Promise<ArchiveEntry[]> {
  const folder = dirName(file.webkitRelativePath || '')
  const entries = await readSkinZip(file)
  return folder ? entries.map((entry) => ({ ...entry, path: `${folder}/${entry.path}` })) : entries
}
