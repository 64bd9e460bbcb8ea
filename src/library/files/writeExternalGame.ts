import { fileExtension } from '@/core/archive/paths'
import { updateCblBook } from '@/core/formats/cbl'
import type { CblBook } from '@/core/formats/cblBook'
import { exportRecordBytes } from '@/core/formats/recordExport'
import type { KestruneInfo } from '@/core/kestrune/info'
import { type MoveTreeNode, moveTreeToPlain } from '@/core/tree/moveTreeNode'
import { platform } from '@/services/platform'
import type { ExternalFile } from './externalFile'
import type { ExternalRecordSource } from './externalRecord'
import { folderAccess } from './folderRoots'
import { readBook } from './openDeviceFile'

/** What a file holds after it was written. */
export interface WrittenFile {
  book: CblBook
  revision: string
  file: File
}

/** Writes the file anew, with the game in the place of the one that the board was opened with. */
export async function writeExternalGame(
  source: ExternalRecordSource,
  root: MoveTreeNode,
  info: KestruneInfo,
): Promise<WrittenFile> {
  const bytes = encodeGame(source, root, info)
  const file = new File([bytes], source.name)
  // What can't be read again must not take the place of a game that can.
  const { book } = await readBook(file)
  const { revision } = await writeExternalFile(source, bytes)
  return { book, revision, file }
}

function encodeGame(
  { name, book, index }: ExternalRecordSource,
  root: MoveTreeNode,
  info: KestruneInfo,
): Uint8Array<ArrayBuffer> {
  const known = book.books[index].info
  const described = { ...known, ...info }
  // The board gives games a name that have none.
  if (known.title) described.title = known.title
  else delete described.title
  const format = fileExtension(name)
  return format === 'cbl'
    ? updateCblBook(book, index, moveTreeToPlain(root), described)
    : exportRecordBytes(format, root, described)
}

/** Fails with the code "CONFLICT", and writes nothing, when the file has changed since it was read. */
async function writeExternalFile(
  source: ExternalFile,
  bytes: Uint8Array,
): Promise<{ revision: string }> {
  const { revision } = source
  if (!('absPath' in source)) {
    const { root, path, parent } = source
    return folderAccess().write({ root, path, parent, bytes, revision })
  }
  const { nativeFileAccess } = platform
  if (!nativeFileAccess) throw new Error('This platform writes no files')
  return nativeFileAccess.write({ path: source.absPath, bytes, revision })
}
