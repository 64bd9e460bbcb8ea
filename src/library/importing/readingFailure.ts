import { JieqiRecordError } from '@/core/formats/readRecordFile'
import { IllegalMoveError } from '@/core/kestrune/text/recordText'
import { TooManyMovesError } from '@/core/tree/gameSize'
import { translate } from '@/locales'
import { illegalMoveText } from './missingMoves'

/** Says why a game wasn't read; the text of the other key when nobody knows. */
export function readingFailureText(error: unknown, otherwise: string): string {
  if (error instanceof IllegalMoveError) return illegalMoveText(error.move)
  if (error instanceof TooManyMovesError) return translate('gui.import.tooManyMoves')
  if (error instanceof JieqiRecordError) return translate('jieqiUi.import.unsupported')
  return translate(otherwise)
}
