import { showFailToast, showLoadingToast } from 'vant'
import { classifyArchiveEntries, recordEntryDirectories } from '@/core/archive/archiveEntries'
import { archiveExtension } from '@/core/archive/archiveName'
import { archiveErrorKey } from '@/core/archive/archiveError'
import type { ArchiveEntry, OpenedArchive } from '@/core/archive/openArchive'
import { translate } from '@/locales'
import { type ArchiveRecordFile, type ArchiveUse, useArchiveImportStore } from './archiveImport'

interface ArchiveReceivers {
  /** Takes the games in place of the import dialog. */
  onRecords?: ((files: ArchiveRecordFile[]) => void) | null
  /** Hears that skins are being imported. */
  onSkins?: (() => void) | null
}

/**
 * Opens an archive and hands on what it holds: games, skins, or what the user chooses of both. Answers
 * null when nothing was handed on, and at once while another archive is being handled.
 */
export async function handleArchiveFile(
  file: File,
  receivers: ArchiveReceivers = {},
): Promise<ArchiveUse | null> {
  const store = useArchiveImportStore()
  if (store.busy) return null
  store.busy = true
  try {
    return await importArchive(file, receivers)
  } catch (error) {
    console.warn('[archive] 打开压缩包失败', file.name, error)
    showFailToast(archiveErrorMessage(error))
    return null
  } finally {
    store.busy = false
  }
}

/** What to tell the user about an archive that couldn't be opened. */
export function archiveErrorMessage(error: unknown): string {
  return translate(`archiveImport.${archiveErrorKey(error)}`)
}

async function importArchive(
  file: File,
  { onRecords, onSkins }: ArchiveReceivers,
): Promise<ArchiveUse | null> {
  const store = useArchiveImportStore()
  const { archive, skinFilesOf } = await showReading(async () => {
    const reader = await import('@/core/archive/openArchive')
    return { archive: await reader.openArchive(file), skinFilesOf: reader.skinFilesOf }
  })
  try {
    const { kind, records } = classifyArchiveEntries(archive.entries)
    if (kind === 'none') {
      showFailToast(translate('archiveImport.nothingFound'))
      return null
    }
    const use = kind === 'both' ? await store.askChoice(records.length) : kind
    if (use === 'skins') {
      await showReading(archive.prefetch)
      onSkins?.()
      store.openSkins(skinFilesOf(archive))
    } else if (use === 'records') {
      const files = await showReading(() => readRecords(archive, records))
      if (onRecords) onRecords(files)
      else store.openRecords(files)
    }
    return use
  } finally {
    archive.close()
  }
}

/** What can't be read comes as an empty file, so that the import names it and saves the others. */
async function readRecords(
  archive: OpenedArchive,
  records: readonly ArchiveEntry[],
): Promise<ArchiveRecordFile[]> {
  await archive.prefetch()
  const files: ArchiveRecordFile[] = []
  const add = (content: Blob, name: string, directories: string[]) => {
    const file = new File([content], name, { type: content.type })
    files.push({ name, directories, file, read: async () => file })
  }
  let failure: unknown
  for (const { record, name, directories } of recordEntryDirectories(records, archive.name)) {
    const content = await record.read().catch((error: unknown) => {
      failure = error
      return new Blob()
    })
    add(content, name, directories)
  }
  if (failure && files.every(({ file }) => file.size === 0)) throw failure

  // Archives in it that stayed closed may hold more games.
  const unopened = archive.entries.map(({ path }) => path).filter(archiveExtension)
  const closed = [...unopened, ...archive.unread].map((path) => ({ path }))
  for (const { name, directories } of recordEntryDirectories(closed, archive.name)) {
    add(new Blob(), name, directories)
  }
  return files
}

/** Blocks taps with a message for as long as the work takes. */
async function showReading<Result>(work: () => Promise<Result>): Promise<Result> {
  const toast = showLoadingToast({
    message: translate('archiveImport.reading'),
    forbidClick: true,
    duration: 0,
  })
  try {
    return await work()
  } finally {
    toast.close()
  }
}
