import type { Router } from 'vue-router'
import { fileExtension } from '@/core/archive/paths'
import { Utils } from '@/core/board/utils'
import { errorMessage } from '@/core/errorMessage'
import { isWritableCbl } from '@/core/formats/cbl'
import type { CblBook } from '@/core/formats/cblBook'
import { type ReadRecord, readRecordFile } from '@/core/formats/readRecordFile'
import { readPgnPieces } from '@/core/kestrune/text/pgnPieces'
import { platform } from '@/services/platform'
import { queueBookSession } from '../importing/bookSession'
import type { ExternalFile, FolderFile, HandedFile } from './externalFile'
import { folderAccess } from './folderRoots'
import { recordRecentFile } from './recentFiles'

interface FileContent {
  bytes: Uint8Array
  revision: string
}

/** The file can't be read any more. What fails later is about what it holds. */
export class FileGoneError extends Error {
  override readonly name = 'FileGoneError'
  readonly stage = 'read'
}

interface FolderFileChoice {
  router: Router
  rootId: string
  /** Path of the folder that holds it. */
  parent?: string
  item: { path: string; name: string }
  folderName: string
}

/** Opens a file of an open folder at the board, from where it can be written back. */
export function openFolderFile(choice: FolderFileChoice): Promise<void> {
  const { router, rootId, parent = '', item, folderName } = choice
  const { path, name } = item
  const file = { root: rootId, path, parent, name, folder: folderName }
  return open(router, file, () => folderAccess().read({ root: rootId, path }))
}

export function openAbsFile({ router, ...file }: HandedFile & { router: Router }): Promise<void> {
  return open(router, file, async () => {
    const { nativeFileAccess } = platform
    if (!nativeFileAccess) throw new Error('This platform opens no files')
    return nativeFileAccess.read({ path: file.absPath })
  })
}

async function open(
  router: Router,
  file: FolderFile | HandedFile,
  read: () => Promise<FileContent>,
): Promise<void> {
  const { bytes, revision } = await read().catch((cause: unknown) => {
    throw new FileGoneError(errorMessage(cause), { cause })
  })
  await openExternalRecordFile(new File([new Uint8Array(bytes)], file.name), { ...file, revision })
  recordRecentFile(file)
  await router.push('/')
}

/** Opens a file of this device as a book at the board. */
export async function openExternalRecordFile(file: File, location: ExternalFile): Promise<void> {
  const { read, book } = await readBook(file)
  if (book.books.length === 0) throw new Error('Empty book')
  const external = { ...location, writableFormat: await isWritable(file, read) }
  queueBookSession({ file, book, reading: null, external }, 0)
}

/** A single game is a book of one. */
export async function readBook(file: File): Promise<{ read: ReadRecord; book: CblBook }> {
  const read = await readRecordFile(file)
  if (!read) throw new Error('Unsupported record')
  return { read, book: read.type === 'game' ? { info: {}, books: [withInfo(read)] } : read.book }
}

const withInfo = ({ node, info }: Extract<ReadRecord, { type: 'game' }>) => ({
  node,
  info: info ?? {},
})

async function isWritable(file: File, read: ReadRecord): Promise<boolean> {
  if (read.type !== 'game') return isWritableCbl(read.book)
  const extension = fileExtension(file.name)
  if (extension === 'pgn') return holdsOneLine(await Utils.readTextFile(file))
  return extension === 'cbr' || extension === 'xqf'
}

/** Other games and variations of a PGN aren't read, so they would be lost. */
function holdsOneLine(text: string): boolean {
  const tags = [...text.matchAll(/^\s*\[(Event|Game|FEN|Result)\s/gim)].map(([, name]) =>
    name.toLowerCase(),
  )
  const hasVariations = readPgnPieces(text).some(
    (piece) => piece.kind === 'moves' && piece.text.includes('('),
  )
  return new Set(tags).size === tags.length && !hasVariations
}
