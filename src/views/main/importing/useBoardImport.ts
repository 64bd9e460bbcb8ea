import { showFailToast, showSuccessToast, showToast } from 'vant'
import { ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { isArchiveFile } from '@/core/archive/archiveName'
import type { ReadGame, ReadRecord } from '@/core/formats/readRecordFile'
import { latestOnly } from '@/core/latestOnly'
import type { PlainMoveNode } from '@/core/types'
import type { PickedFolder } from '@/library/files/folderRoots'
import { type ImportEntry, entriesFromFiles } from '@/library/importing/importEntry'
import { describeImport } from '@/library/importing/importedFields'
import { type MissingMoves, tellMissingMoves } from '@/library/importing/missingMoves'
import { type FileDrop, useFileDrop } from '@/library/importing/useFileDrop'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import type { BoardReplacement } from '@/stores/boardGuard'
import { visiblePopups } from '@/ui/popups/openPopups'
import type { RecordInfo } from '../record/recordInfo'
import { type BoardRecognitionOptions, useBoardRecognition } from './useBoardRecognition'
import { type BookSessionOptions, useBookSession } from './useBookSession'

/** The readers of all formats are large, and most visits need none. */
const loadReaders = () => import('./readGames')

/** What the library's import is opened with. */
export interface LibraryImport {
  preparedEntries?: readonly ImportEntry[]
  pickedFolder?: PickedFolder
  initialKeepStructure?: boolean
  autoStart?: boolean
}

export interface BoardImportOptions
  extends Omit<BoardRecognitionOptions, 'openGame'>, Pick<BookSessionOptions, 'reading'> {
  /** Asks first where the game on the board would be lost. */
  runReplacingBoard: (kind: BoardReplacement, run: () => void) => Promise<void>
  openImportedGame: (game: PlainMoveNode, about: Partial<RecordInfo> | null) => void
  /** False for a text that is no position. */
  loadFen: (fen: string) => boolean
}

export type BoardImport = ReturnType<typeof useBoardImport>

/** All roads by which games from elsewhere reach the board, or the library when there are many. */
export function useBoardImport(options: BoardImportOptions) {
  const { runReplacingBoard, openImportedGame, loadFen } = options
  const router = useRouter()
  const showImportManualDialog = ref(false)
  /** The dialog opens for a text. */
  const isTextWanted = ref(false)
  const showLibraryImport = ref(false)
  const libraryImport = shallowRef<LibraryImport>({})
  /** Of all that is brought. A file that is still being read comes too late once there is something newer. */
  const imports = latestOnly()

  const books = useBookSession({
    reading: options.reading,
    openGame: (game, about, onOpened) =>
      runReplacingBoard('import', () => {
        openImportedGame(game, about)
        onOpened()
      }),
  })
  const { recognizeAndLoad, pickImageForEdit } = useBoardRecognition({
    ...options,
    openGame(game) {
      openImportedGame(game, null)
      showImportManualDialog.value = false
    },
  })

  useFileDrop(() => true, takeDrop)

  /** An open dialog takes its files itself, or wants none. */
  async function takeDrop({ files, folders }: FileDrop): Promise<void> {
    if (visiblePopups().length > 0) return
    if (files.length > 0) await onImportDialogFiles(files)
    else if (folders > 0) showToast(translate('gui.import.dropFolderUnsupported'))
  }

  /** Where the page may not read the clipboard, the user pastes into the dialog. */
  async function pasteFromClipboard(): Promise<void> {
    const text = await platform.readClipboardText()
    if (text?.trim()) {
      await onImportDialogText(text)
      return
    }
    showImportManualDialog.value = true
    isTextWanted.value = true
    showToast(translate('gui.boardMenu.pasteManually'))
  }

  async function onImportDialogText(text: string): Promise<void> {
    const isCurrent = imports.begin()
    const { readText } = await loadReaders()
    if (!isCurrent()) return
    const found = readText(text)
    if (!found) return
    if (found.kind === 'address') {
      showImportManualDialog.value = false
      await router.push(found.path)
      return
    }
    if (found.kind === 'record') {
      // A book is known by the name of its file.
      const name = found.record.type === 'game' ? '' : translate('gui.import.bookFallback')
      await takeRecord(found.record, new File([text], name))
      return
    }
    await runReplacingBoard('import', () => {
      if (loadFen(found.fen)) finishImport()
    })
  }

  async function onImportDialogFiles(files: readonly File[]): Promise<void> {
    const isCurrent = imports.begin()
    const [file, ...others] = files
    if (others.length > 0 || file.webkitRelativePath) {
      const preparedEntries = entriesFromFiles(files)
      if (preparedEntries.length > 0) openLibraryImport({ preparedEntries })
      else showFailToast(translate('library.folderNoRecords'))
    } else if (isArchiveFile(file)) {
      showImportManualDialog.value = false
      const { handleArchiveFile } = await import('@/stores/archiveFile')
      await handleArchiveFile(file)
    } else {
      await importBoardFile(file, isCurrent)
    }
  }

  /** A game goes onto the board, a book opens its list, a picture is recognised. */
  async function importBoardFile(file: File, isCurrent: () => boolean): Promise<void> {
    const { isImageFile, readFile } = await loadReaders()
    if (!isCurrent()) return
    if (isImageFile(file)) {
      await recognizeAndLoad(file)
      return
    }
    const found = await readFile(file)
    if (found && isCurrent()) await takeRecord(found, file)
  }

  async function takeRecord(found: ReadRecord, file: File): Promise<void> {
    if (found.type === 'game') {
      await runReplacingBoard('import', () => takeGame(found, file.name))
      return
    }
    showImportManualDialog.value = false
    books.openBookSession({ file, book: found.book, reading: null })
  }

  function takeGame({ node, info }: ReadGame, fileName = ''): void {
    const name = fileName.replace(/\.[^.]*$/, '')
    const about = info || fileName ? describeImport(info, fileName, name) : null
    openImportedGame(node, about)
    finishImport(node)
  }

  function finishImport(game: MissingMoves = {}): void {
    showImportManualDialog.value = false
    if (!tellMissingMoves(game)) showSuccessToast(translate('gui.import.success'))
  }

  function openLibraryImport(what: LibraryImport): void {
    showImportManualDialog.value = false
    libraryImport.value = what
    showLibraryImport.value = true
  }

  return {
    ...books,
    showImportManualDialog,
    isTextWanted,
    showLibraryImport,
    libraryImport,
    pasteFromClipboard,
    onImportDialogText,
    onImportDialogFiles,
    recognizeAndLoad,
    pickImageForEdit,
    openLibraryImport,
    dialogs: [showImportManualDialog, showLibraryImport, books.showCblDialog],
  }
}
