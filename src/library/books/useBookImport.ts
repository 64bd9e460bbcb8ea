import { showFailToast } from 'vant'
import { onScopeDispose, ref } from 'vue'
import type { RecordDestination } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { goLogin } from '@/services/loginPage'
import { useLibraryStore } from '@/stores/library'
import { PartlySavedError } from '@/stores/library/newItems'
import { confirmed } from '@/ui/popups/confirmed'
import type { BookSession } from '../importing/bookSession'
import { dropLostPlace } from '../importing/importPlace'
import { importFailureText, showImportResult } from '../importing/importResultText'
import { pendingBookImport, savePendingImport } from '../importing/pendingImport'
import { runLibraryImport } from '../importing/runLibraryImport'

type OpenBook = Pick<BookSession, 'file' | 'book' | 'reading'>

/** Brings chosen games of a book into the library, as a collection of their own. */
export function useBookImport(getBook: () => OpenBook & { title: string }) {
  const library = useLibraryStore()
  /** The collection that holds the new one; null for the top level. */
  const targetId = ref<string | null>(null)
  const destination = ref<RecordDestination>(library.defaultDestination)
  /** While an import runs. */
  const progress = ref<{ done: number; total: number } | null>(null)
  let isStopped = false
  onScopeDispose(stop)

  function resetTarget(): void {
    targetId.value = null
    destination.value = library.defaultDestination
  }

  function stop(): void {
    isStopped = true
  }

  /** Answers whether something may have been saved. */
  async function importGames(games: readonly number[]): Promise<boolean> {
    const { book, file, title } = getBook()
    const entry = {
      // A pasted book has no file. Its collection gets the name that was shown.
      name: file.name || `${title}.cbl`,
      directories: [],
      parsed: { type: 'cbl' as const, book },
      games,
      file,
      read: async () => file,
    }
    isStopped = false
    progress.value = { done: 0, total: games.length }
    try {
      const result = await runLibraryImport(library, [entry], {
        collectionId: targetId.value,
        destination: destination.value,
        shouldStop: () => isStopped,
        onBookProgress: (done, total) => (progress.value = { done, total }),
      })
      showImportResult(result, title)
    } catch (error) {
      showFailToast(importFailureText(error))
      if (!(error instanceof PartlySavedError && error.saved > 0)) {
        void dropLostPlace(library, targetId)
        return false
      }
    } finally {
      progress.value = null
    }
    void library.catchUp()
    return true
  }

  /** The book waits on this device while its user is on the login page. */
  async function signInToImport(selected: readonly number[], query: string): Promise<void> {
    const { file, reading } = getBook()
    if (await savePendingImport(pendingBookImport({ file, selected, query, reading }))) {
      await goLogin({ redirect: '/', pendingAction: 'importBook' })
      return
    }
    const isLeaving = await confirmed({
      title: translate('library.importFlow.reopenAfterLogin'),
      confirmText: translate('library.importFlow.goLogin'),
    })
    if (isLeaving) await goLogin({ redirect: '/' })
  }

  return { targetId, destination, progress, resetTarget, importGames, signInToImport, stop }
}
