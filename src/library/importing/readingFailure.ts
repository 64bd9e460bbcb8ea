import { JieqiRecordError } from '@/core/formats/readRecordFile'
import { IllegalMoveError } from '@/core/kestrune/text/recordText'
import { TooManyMovesError } from '@/core/tree/gameSize'
import { translate } from '@/locales'

/** Says why a game wasn't read; the text of the other key when nobody knows. */
export function readingFailureText(error: unknown, otherwise: string): string {
  if (error instanceof IllegalMoveError) return illegalMoveText(error.move)
  if (error instanceof TooManyMovesError) return translate('gui.import.tooManyMoves')
  if (error instanceof JieqiRecordError) return translate('jieqiUi.import.unsupported')
  return translate(otherwise)
}

/** For a game that ends in front of a move because nobody can play it. */
export function illegalMoveText(move: string): string {
  return translate('gui.engineUnsupported.illegalMove', { move })
}
