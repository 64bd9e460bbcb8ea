/*
 * Turns the outcome of an import into text for the user. A result without failed or cut-short
 * games is shown briefly as a toast; otherwise a dialog lists the names below the same summary. An
 * import that broke off with an error gets its own text, which adds how much was saved before.
 */
import { showToast } from 'vant'
import { translate } from '@/locales'
import { failureText } from '@/services/records/libraryError'
import { PartlySavedError } from '@/stores/library/newItems'
import { answerTo } from '@/ui/popups/confirmed'
import { missingMovesText } from './missingMoves'
import type { ImportResult } from './runLibraryImport'

/** After a long import, the user may be looking elsewhere when it ends. */
export const RESULT_MS = 5000
const MOST_NAMES = 50

/** Tells how an import ended, and stays until it is read when something couldn't be imported. */
export function showImportResult(result: ImportResult, bookTitle?: string): void {
  const text = importResultText(result, bookTitle)
  if (result.failed.length + result.cutShort.length === 0) {
    showToast({ message: text, duration: RESULT_MS })
    return
  }
  // Files or games that weren't reached mean that the import ended early, which changes the title.
  const isStopped = result.missingFiles + result.missingGames > 0
  const names = `\n${listNames(result.failed)}`
  const endings = result.cutShort.map((game) => `${game.title} · ${missingMovesText(game)}`)
  void answerTo({
    title: translate(`records.cbl.${isStopped ? 'cancelledTitle' : 'doneTitle'}`),
    message: [
      text,
      ...(result.failed.length > 0 ? [translate('records.importSkippedNames', { names })] : []),
      ...(endings.length > 0 ? [listNames(endings)] : []),
    ].join('\n\n'),
    confirmText: translate('library.importFlow.close'),
    notice: true,
  })
}

/** "Saved 634 games, 2 failed". Games that become a book are told with its title. */
export function importResultText(result: ImportResult, bookTitle?: string): string {
  const { imported: count, duplicates, isFiled } = result
  // Holds only outside a book and when nothing was filed: 5 imported with 5 duplicates reads as
  // nothing new, and the duplicates aren't told a second time.
  const isAllKnown = bookTitle === undefined && !isFiled && count > 0 && count === duplicates
  // The keys are the names of the messages, and their order is the order in the sentence. With 634
  // imported and 10 duplicates, newPart is 624; without duplicates it stays 0, as the opening
  // count says it already. Parts of 0 are left out.
  const parts = {
    failedPart: result.failed.length,
    duplicatePart: isAllKnown ? 0 : duplicates,
    newPart: duplicates > 0 ? count - duplicates : 0,
    pendingPart: result.pending,
    missingFilesPart: result.missingFiles,
    missingGamesPart: result.missingGames,
  }
  const start = isAllKnown ? 'nothingNew' : bookTitle === undefined ? 'saved' : 'importedToBook'
  return [
    translate(`library.importFlow.${start}`, { count, name: bookTitle }),
    ...Object.entries(parts)
      .filter(([, part]) => part > 0)
      .map(([key, part]) => translate(`library.importFlow.${key}`, { count: part })),
  ].join('')
}

function listNames(names: readonly string[]): string {
  const shown = names.slice(0, MOST_NAMES).join('\n')
  // For 53 names, 50 are listed and the rest is 3. At 50 or fewer this isn't positive, and the
  // plain list is enough.
  const rest = names.length - MOST_NAMES
  return rest > 0
    ? translate('records.importNamesMore', { names: shown, rest, count: names.length })
    : shown
}

/** Adds how much was saved before the import broke off. */
export function importFailureText(error: unknown): string {
  const text = failureText(error, translate('records.opFailed'))
  const saved = error instanceof PartlySavedError ? error.saved : 0
  return saved > 0
    ? text + translate('library.importFlow.savedBeforeError', { count: saved })
    : text
}
