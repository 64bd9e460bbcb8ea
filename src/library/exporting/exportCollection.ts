/*
 * Runs an export from the collection to the saved file and reports the result in toasts. The tree
 * of records is collected first, forked records are dropped from it, and then one of two writers
 * makes the file: a single book, or a zip archive with folders. Both writers load games through
 * the same loader, which afterwards tells what was skipped. Failures of any step end in the one
 * catch, where ExportError codes choose the message.
 */
import { zipSync } from 'fflate'
import { showFailToast, showLoadingToast, showToast } from 'vant'
import type { Collection } from '@/core/records/collection'
import { isLocalId } from '@/core/records/localId'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { downloadExportFile } from '@/services/downloadExportFile'
import { buildCblBook } from './buildCblBook'
import { ExportError } from './exportError'
import { buildZipTree, planExportFiles, writeExportFiles } from './exportFiles'
import { type ExportLoader, createLibraryExportLoader } from './exportLoader'
import { sanitizeFileName } from './exportNames'
import {
  type CollectOptions,
  type ExportTree,
  collectCollectionRecords,
  collectCollectionTree,
  dropForkedRecords,
} from './exportTree'

/** "cbl" is one book, the others are an archive with a file for each game. */
export type CollectionExportFormat = 'cbl' | 'xqf' | 'pgn'

interface ExportWork {
  collection: Collection
  format: CollectionExportFormat
  loader: ExportLoader
  onProgress: (done: number, total: number) => void
}

interface ExportedFile {
  file: Blob
  name: string
  /** The games have variations that the format can't hold. */
  isShortened?: boolean
}

/** Saves a collection as a file. Tells the user how it went, so the promise never rejects. */
export async function exportCollection(
  collection: Collection,
  format: CollectionExportFormat,
  options: CollectOptions,
): Promise<void> {
  const loader = createLibraryExportLoader()
  // Declared outside the try, because the catch also needs it to explain why nothing was left to
  // export.
  let forked = 0
  // A duration of 0 keeps the toast open until it is closed, so both the success and the failure
  // path close it before they say anything else.
  const toast = showLoadingToast({
    message: translate(`library.${format === 'cbl' ? 'exporting' : 'processing'}`),
    duration: 0,
  })
  const onProgress = (done: number, total: number) => {
    toast.message = translate('library.exportProgress', { done, total })
  }
  try {
    const tree = await collect(collection, format, options)
    // Must come before writing, so that the writers don't plan or load these records.
    forked = dropForkedRecords(tree, isLocalId)
    const write = format === 'cbl' ? writeBook : writeArchive
    const { file, name, isShortened } = await write(tree, {
      collection,
      format,
      loader,
      onProgress,
    })
    toast.close()
    // When the download answers false, the export ends without a message, as nothing may be
    // announced as saved.
    if (!(await downloadExportFile(file, name))) return
    const notes = [
      ...describeSkipped(loader, forked),
      ...(isShortened ? [translate('gui.pgnMainLineOnly')] : []),
    ]
    const said = translate('library.exportDownloadStarted', { name })
    // Each note adds a line to read, so a message with notes stays a second longer.
    showToast({ message: [said, ...notes].join('\n'), duration: notes.length > 0 ? 4000 : 3000 })
  } catch (error) {
    toast.close()
    const code = error instanceof ExportError ? error.code : null
    // Having nothing to export isn't treated as a failure: the user gets a plain toast with the
    // reasons, and nothing is logged.
    if (code === 'EMPTY') {
      const notes = describeSkipped(loader, forked)
      showToast([translate('library.exportEmpty'), ...notes].join('\n'))
      return
    }
    console.warn(`${format === 'cbl' ? 'CBL' : 'Collection'} export failed`, error)
    const isLimited = code === 'RATE_LIMITED'
    showFailToast(translate(`library.${isLimited ? 'exportRateLimited' : 'exportFailed'}`))
  }
}

async function collect(
  { id, title }: Collection,
  format: CollectionExportFormat,
  options: CollectOptions,
): Promise<ExportTree> {
  // The title is put after the options, so the collection's own title names the root folder.
  if (format !== 'cbl') return collectCollectionTree(id, { ...options, title })
  // A book has no folders, so its records come as one flat list and children stays empty.
  return { title, records: await collectCollectionRecords(id, options), children: [] }
}

async function writeBook(
  { records }: ExportTree,
  { collection, loader, onProgress }: ExportWork,
): Promise<ExportedFile> {
  const file = await buildCblBook(collection, records, { loader, onProgress })
  // A title of which nothing is left after sanitizing would give a file named only ".cbl", hence
  // the fallback.
  return { file, name: `${sanitizeFileName(collection.title) || 'qivora'}.cbl` }
}

async function writeArchive(
  tree: ExportTree,
  { format, loader, onProgress }: ExportWork,
): Promise<ExportedFile> {
  const plan = planExportFiles(tree, {
    ext: format,
    untitled: translate('gui.cloud.untitled'),
    untitledCollection: translate('library.exportUntitledCollection'),
    versus: (red, black) => translate('gui.recordHeader.versus', { red, black }),
  })
  // Catches a tree without records before anything is loaded. Empty folders alone don't make an
  // archive.
  if (plan.files.length === 0) throw new ExportError('EMPTY', 'Nothing to export')
  const files: { path: string; bytes: Uint8Array }[] = []
  const write = (path: string, bytes: Uint8Array) => void files.push({ path, bytes })
  let hasVariations = false
  // Once one game has variations the answer is settled, and ||= skips counting in the rest.
  const onGame = (root: MoveTreeNode) => (hasVariations ||= root.countVariants() > 0)
  await writeExportFiles(plan, format, { loader, write, onGame, onProgress })
  // The archive is built in memory from all files at once, so it can begin only after the last
  // game is written.
  const archive = zipSync(buildZipTree(plan.root, plan.dirs, files), { level: 6 })
  return {
    file: new Blob([archive], { type: 'application/zip' }),
    name: `${plan.root}.zip`,
    isShortened: format === 'pgn' && hasVariations,
  }
}

/** What the file lacks, in words for the user. */
function describeSkipped(loader: ExportLoader, dropped: number): string[] {
  const { forked, not_owner, not_found } = loader.skipped()
  // Three counts make one note: 2 records dropped beforehand, 1 refused as forked and 1 as not
  // owned are reported as 4.
  const ofOthers = dropped + forked + not_owner
  return [
    ...(ofOthers > 0 ? [translate('library.exportSkippedForked', { count: ofOthers })] : []),
    ...(not_found > 0 ? [translate('library.exportSkippedMissing', { count: not_found })] : []),
  ]
}
