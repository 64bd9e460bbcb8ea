import { translate } from '@/locales'
import { failureText } from '@/services/records/libraryError'
import { PartlySavedError } from '@/stores/library/newItems'
import type { ImportResult } from './runLibraryImport'

const COUNTED = [
  ['failedPart', 'failed'],
  ['duplicatePart', 'duplicates'],
  ['pendingPart', 'pending'],
] as const

/** "Saved 634 games, 2 failed" */
export function importResultText(result: ImportResult, saved: string): string {
  const parts = COUNTED.filter(([, name]) => result[name] > 0).map(([key, name]) =>
    translate(`library.importFlow.${key}`, { count: result[name] }),
  )
  return [saved, ...parts].join('')
}

/** Adds how much was saved before the import broke off. */
export function importFailureText(error: unknown): string {
  const text = failureText(error, translate('records.opFailed'))
  const saved = error instanceof PartlySavedError ? error.saved : 0
  return saved > 0
    ? text + translate('library.importFlow.savedBeforeError', { count: saved })
    : text
}
