import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { untitledGame } from '@/locales/messages/gui/untitledGame'

export type TitledRecord = Partial<
  Record<keyof Pick<GameRecord, 'title' | 'red_player' | 'black_player'>, string | null>
>

/** What a game is called: by its players where nobody gave it a title, in whatever language it was saved. */
export function recordTitle(
  { title, red_player, black_player }: TitledRecord,
  untitled = translate('gui.cloud.untitled'),
): string {
  const [name, red, black] = [title, red_player, black_player].map((text) => text?.trim() ?? '')
  if (name && !untitledGame.includes(name)) return name
  if (red && black) return translate('gui.recordHeader.versus', { red, black })
  return red || black || untitled
}
