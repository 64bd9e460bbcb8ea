import { untitledGame } from '@/locales/messages/gui/untitledGame'
import type { RecordInfo } from '../record/recordInfo'

/** What a game is called: by its players where nobody gave it a title, in whatever language it was saved. */
export function recordDisplayTitle(
  { title = '', red_player: red = '', black_player: black = '' }: Partial<RecordInfo>,
  versus: (red: string, black: string) => string,
): string {
  if (title.trim() && !untitledGame.includes(title.trim())) return title
  return red && black ? versus(red, black) : red || black
}
