import { showFailToast } from 'vant'
import { computed, nextTick, onActivated, ref } from 'vue'
import type { PlainMoveNode } from '@/core/types'
import { useExternalRecordStore } from '@/library/files/externalRecord'
import {
  type BookSelection,
  type BookSession,
  currentBookSession,
  takePendingBookSession,
} from '@/library/importing/bookSession'
import { bookTitle, describeImport } from '@/library/importing/importedFields'
import { tellMissingMoves } from '@/library/importing/missingMoves'
import { translate } from '@/locales'
import type { Reading } from '../reading/useReading'
import type { RecordInfo } from '../record/recordInfo'

export interface BookSessionOptions {
  /** Asks where another game would be lost. `onOpened` runs once the game is on the board. */
  openGame: (game: PlainMoveNode, about: Partial<RecordInfo>, onOpened: () => void) => Promise<void>
  reading: Pick<Reading, 'readingCtx' | 'enterLocalReading' | 'leaveLocalReading'>
}

type RestoredSession = Pick<BookSession, 'selection' | 'reading' | 'autoImport'>

/**
 * A book that is open on this device: the sheet with its games, and reading through them on the board.
 * The sheet may show another book than the one that is read, until a game of it is chosen.
 */
export function useBookSession({ openGame, reading }: BookSessionOptions) {
  const externalRecord = useExternalRecordStore()
  const showCblDialog = ref(false)
  let readSession: BookSession | null = null

  /** The game of the sheet's book that is on the board. */
  const cblReadingIndex = computed(() => {
    const context = reading.readingCtx.value
    const isRead = context?.source === 'local' && currentBookSession.value === readSession
    return isRead ? context.index : null
  })

  onActivated(async () => {
    await nextTick()
    const queued = takePendingBookSession()
    if (!queued) return
    showCblDialog.value = false
    await openGameOf(queued.session, queued.index)
  })

  function openBookSession(session: BookSession): void {
    currentBookSession.value = session
    showCblDialog.value = true
  }

  async function openCblGame(index: number, selection?: BookSelection): Promise<void> {
    const session = currentBookSession.value
    if (session) await openGameOf({ ...session, selection }, index)
  }

  async function openGameOf(session: BookSession, index: number): Promise<void> {
    const { node, info } = session.book.books[index] ?? {}
    if (!node) {
      showFailToast(translate('gui.import.invalidFile'))
      return
    }
    const title =
      info?.title?.trim() ||
      translate('gui.import.bookGameTitle', { book: bookName(session), n: index + 1 })
    await openGame(node, describeImport({ ...info, title }, session.file.name), () => {
      const opened = { ...session, reading: index }
      currentBookSession.value = opened
      startReading(opened, index)
      linkToFile(opened, index)
      tellMissingMoves(node)
    })
  }

  /** The game can be written back to the file that the book was opened from. */
  function linkToFile(opened: BookSession, index: number): void {
    const { external, book } = opened
    if (!external) return
    let session = opened
    externalRecord.attach({
      ...external,
      book,
      index,
      onSaved(saved, revision, file) {
        const written = { ...session, book: saved, file, external: { ...external, revision } }
        if (currentBookSession.value === session) currentBookSession.value = written
        if (readSession === session) startReading(written, index)
        session = written
      },
    })
  }

  /** Goes on with a book that was open before the login. False when its file holds none. */
  async function restoreCblSession(
    file: File,
    { selection, reading: index, autoImport }: RestoredSession,
  ): Promise<boolean> {
    const { readRecordFile } = await import('@/core/formats/readRecordFile')
    const found = await readRecordFile(file).catch(() => null)
    if (!found || found.type === 'game') return false
    const { book } = found
    const isRead = index !== null && book.books[index] !== undefined
    const session = { file, book, selection, autoImport, reading: isRead ? index : null }
    openBookSession(session)
    if (isRead) startReading(session, index)
    return true
  }

  function startReading(session: BookSession, index: number): void {
    readSession = session
    reading.enterLocalReading(session.book, bookName(session), index, {
      openGame: (next) => void openGameOf(session, next),
      openDirectory: () => openBookSession(session),
      end: endCblSession,
    })
  }

  function endCblSession(): void {
    showCblDialog.value = false
    currentBookSession.value = null
    readSession = null
    reading.leaveLocalReading()
  }

  return {
    showCblDialog,
    cblSession: currentBookSession,
    cblReadingIndex,
    openBookSession,
    openCblGame,
    restoreCblSession,
    endCblSession,
  }
}

const bookName = ({ book, file }: BookSession) =>
  bookTitle(book, file.name) || translate('gui.import.bookFallback')
