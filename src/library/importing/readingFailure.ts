import { JieqiRecordError } from '@/core/formats/readRecordFile'
import { TooManyMovesError } from '@/core/tree/gameSize'

/** The key of the text that says why a game wasn't read; the other one when nobody knows. */
export function readingFailureKey(error: unknown, otherwise: string): string {
  if (error instanceof TooManyMovesError) return 'gui.import.tooManyMoves'
  if (error instanceof JieqiRecordError) return 'jieqiUi.import.unsupported'
  return otherwise
}
