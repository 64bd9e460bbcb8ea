import { showFailToast } from 'vant'
import { fenToBoard, fenToTurn } from '@/core/board/position'
import { judgeMove } from '@/core/game/rules'
import { type MoveCord, MoveType } from '@/core/types'
import { translate } from '@/locales'

const TOAST_MS = 1000

const REFUSALS: Partial<Record<MoveType, string>> = {
  [MoveType.INVALID]: 'gui.moveError.invalid',
  [MoveType.SUICIDE]: 'gui.moveError.suicide',
  [MoveType.NO_RESPOND_TO_CHECK]: 'gui.moveError.mustRespondCheck',
}

/** Why a move can't be played in a position; nothing when it can. */
export function refusalOf(fen: string, move: MoveCord): string | undefined {
  return REFUSALS[judgeMove(fenToBoard(fen), fenToTurn(fen), move)]
}

/** Whether a move made by hand can't be played; the player is told why. */
export function isRefused(fen: string, move: MoveCord): boolean {
  const refusal = refusalOf(fen, move)
  if (refusal) showFailToast({ message: translate(refusal), duration: TOAST_MS })
  return refusal !== undefined
}
