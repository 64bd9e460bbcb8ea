/*
 * Holds the state behind an import dialog and drives one import at a time for it. Files, text or a
 * folder end up as `entries`; `confirm` then runs the import, or, without a login, tries to keep
 * the games on the device and leads to the login page. `run` gives each import its own stop flag
 * and compares it with `current`, so that an import the dialog has moved on from can't change what
 * is shown. The two functions at the end tell the user the result and reduce it to the outcome
 * that decides whether the dialog finishes, keeps its entries or clears them.
 */
import { closeToast, showFailToast, showLoadingToast } from 'vant'
import { onScopeDispose, ref, shallowRef } from 'vue'
import { isArchiveFile } from '@/core/archive/archiveName'
import { readTextRecords } from '@/core/formats/readRecordFile'
import type { RecordDestination } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { goLogin } from '@/services/loginPage'
import { showFailure } from '@/services/records/showFailure'
import { handleArchiveFile } from '@/stores/archiveFile'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import { PartlySavedError } from '@/stores/library/newItems'
import { confirmed } from '@/ui/popups/confirmed'
import { type PickedFolder, forgetFolder, pickFolder } from '../files/folderRoots'
import { type ImportEntry, entriesFromFiles } from './importEntry'
import { dropLostPlace } from './importPlace'
import { RESULT_MS, importFailureText, showImportResult } from './importResultText'
import { packPendingImport, savePendingImport } from './pendingImport'
import { readingFailureText } from './readingFailure'
import { type ImportResult, runLibraryImport } from './runLibraryImport'
import { scanFolder } from './scanFolder'

/** Games on their way into the library: first what to import, then where to, then the import itself. */
export function useLibraryImport(onDone: (hasSaved: boolean) => void) {
  const auth = useAuthStore()
  const library = useLibraryStore()

  /** null until something is chosen. Books in them must not become reactive. */
  const entries = shallowRef<readonly ImportEntry[] | null>(null)
  const collectionId = ref<string | null>(null)
  const destination = ref<RecordDestination>(library.defaultDestination)
  const keepStructure = ref(true)
  /** While an import runs. */
  const progress = ref<{ done: number; total: number } | null>(null)
  /** The import that the dialog shows. One that it was closed over ends by itself. */
  let current: { isStopped: boolean } | null = null
  /** A folder that was let in for this import only. */
  let temporaryRoot: string | null = null
  // Stopping is only a request: the running import sees it between entries and between the games
  // of a book.
  onScopeDispose(() => {
    stop()
    dropTemporaryRoot()
  })

  // Makes the dialog ready for a new choice. The chosen collection and `keepStructure` stay as
  // they were; entries, progress and destination don't. With `current` at null, an import that is
  // still ending finds that it no longer owns the dialog.
  function reset(): void {
    stop()
    current = null
    progress.value = null
    dropTemporaryRoot()
    entries.value = null
    destination.value = library.defaultDestination
    library.ensureCollectionsLoaded().catch(showFailure)
  }

  // A single archive takes its own way, since it may hold records or skins; skins end the dialog
  // without any saved game. An archive among several files goes through `entriesFromFiles` like
  // the rest.
  async function chooseFiles(files: readonly File[]): Promise<void> {
    const [first, ...others] = files
    if (others.length === 0 && isArchiveFile(first)) {
      await handleArchiveFile(first, {
        onRecords: (found) => (entries.value = found),
        onSkins: () => onDone(false),
      })
      return
    }
    const found = entriesFromFiles(files)
    if (found.length > 0) entries.value = found
    else showFailToast(translate('library.folderNoRecords'))
  }

  // The text is parsed at once, so a bad one is told here and leaves the earlier entries in place.
  function chooseText(text: string): void {
    try {
      const parsed = readTextRecords(text)
      if (!parsed) throw new Error('No game')
      // The import takes `parsed` first and reads only where that is missing, so this rejection
      // isn't reached there.
      const read = () => Promise.reject(new Error('unreadable'))
      entries.value = [{ name: '', directories: [], text, parsed, read }]
    } catch (error) {
      showFailToast(readingFailureText(error, 'library.importFlow.invalidText'))
    }
  }

  /** Answers whether the folder holds games. Without one the user picks it. */
  async function chooseFolder(given: PickedFolder | null = null): Promise<boolean> {
    try {
      const picked = given ?? (await pickFolder())
      if (!picked) return false
      // Only a folder that wasn't let in before is noted, so one that the user already had stays
      // after the import.
      if (!picked.existed) temporaryRoot = picked.root.id
      showLoadingToast({
        message: translate('library.folderScanning'),
        forbidClick: true,
        duration: 0,
      })
      // The entries still read from the folder later, which is why a temporary root isn't dropped
      // after a good scan.
      entries.value = await scanFolder(picked)
      closeToast()
      return true
    } catch (error) {
      // Without entries nothing will read from the folder any more.
      dropTemporaryRoot()
      showFailure(error)
      return false
    }
  }

  function dropTemporaryRoot(): void {
    const root = temporaryRoot
    // Cleared before the call, so that a second call, as from `reset` after `finish`, doesn't
    // forget the same root again. A failure to forget it is ignored.
    temporaryRoot = null
    if (root) forgetFolder(root).catch(() => {})
  }

  async function confirm(): Promise<void> {
    const chosen = entries.value
    // Progress doubles as the lock: `run` sets it before its first await, so a second tap finds it
    // set and does nothing.
    if (!chosen || progress.value) return
    if (auth.isLoggedIn) await run(chosen)
    else await signInFirst(chosen)
  }

  async function run(chosen: readonly ImportEntry[]): Promise<void> {
    // Each run closes over its own object. `stop` marks whichever is current, and a later run
    // can't revive an earlier one.
    const own = { isStopped: false }
    current = own
    const show = (done: number, total: number) => {
      if (current === own) progress.value = { done, total }
    }
    // A single entry reports the games of its book instead of files: a book of 40 games shows 0 of
    // 1 at first, then counts up to 40 of 40.
    show(0, chosen.length)
    const outcome = await runLibraryImport(library, chosen, {
      collectionId: collectionId.value,
      keepStructure: keepStructure.value,
      destination: destination.value,
      shouldStop: () => own.isStopped,
      ...(chosen.length > 1 ? { onProgress: show } : { onBookProgress: show }),
    }).then(tellResult, tellFailure)
    // The collections hold more games now.
    if (outcome === 'saved') await library.catchUp()
    // Checked only after the library has caught up, because the games of an import that was closed
    // over are in it all the same. Past this point the state belongs to the dialog's current
    // import.
    if (current !== own) return
    progress.value = null
    if (outcome === 'saved') finish()
    else if (outcome === 'failed') await dropLostPlace(library, collectionId)
    // None of it was a game: the user may choose something else.
    else if (outcome === 'unreadable') entries.value = null
  }

  // The root may go now, since the import has read what it needed.
  function finish(): void {
    dropTemporaryRoot()
    onDone(true)
  }

  function stop(): void {
    if (current) current.isStopped = true
  }

  /** The games wait on this device while the user is on the login page. */
  async function signInFirst(chosen: readonly ImportEntry[]): Promise<void> {
    // Nothing comes back where the entries can't be packed; saving can fail as well. Only when
    // both succeed does the login page get the pending action.
    const pending = packPendingImport(chosen, keepStructure.value)
    if (pending && (await savePendingImport(pending))) {
      dropTemporaryRoot()
      onDone(false)
      await goLogin({ redirect: '/', pendingAction: 'importEntries' })
      return
    }
    // Nothing was kept on this path, so the user is asked before leaving, and told whether packing
    // or saving was the obstacle.
    const key = pending ? 'reopenAfterLogin' : 'tooManyToKeep'
    const isLeaving = await confirmed({
      title: translate(`library.importFlow.${key}`),
      confirmText: translate('library.importFlow.goLogin'),
    })
    if (isLeaving) await goLogin({ redirect: '/' })
  }

  return {
    entries,
    collectionId,
    destination,
    keepStructure,
    progress,
    reset,
    chooseFiles,
    chooseText,
    chooseFolder,
    confirm,
    stop,
  }
}

/**
 * Shows the result and answers how the dialog goes on. No game saved and 3 failed gives
 * 'unreadable'; 2 saved and 1 failed gives 'saved'. So does an import stopped before anything was
 * saved or failed.
 */
function tellResult(result: ImportResult) {
  const { failed, reason } = result
  // Duplicates count as imported, so a file whose games the library had already isn't called
  // unreadable.
  const isUnreadable = result.imported === 0 && failed.length > 0
  // With just one failure the reader's own reason says more than a summary would.
  if (isUnreadable && failed.length === 1) {
    showFailToast(readingFailureText(reason, 'gui.import.invalidFile'))
  } else {
    showImportResult(result)
  }
  return isUnreadable ? 'unreadable' : 'saved'
}

function tellFailure(error: unknown) {
  showFailToast({ message: importFailureText(error), duration: RESULT_MS })
  // The class alone proves nothing saved: the import wraps any failure of its main part in it,
  // even with a count of 0. Errors from before that, such as folders nested too deep, arrive
  // unwrapped.
  return error instanceof PartlySavedError && error.saved > 0 ? 'saved' : 'failed'
}
