/*
 * Turns an engine's score into a record as the upward side sees it, and that record into
 * translated text. The sign and the wording are settled in the record, so the text step only picks
 * keys and never needs to know who moved.
 */
import { fenToBoard, fenToTurn } from '@/core/board/position'
import type { ScoreInfo } from '@/core/evaluation/score'
import { isInCheck } from '@/core/game/rules'
import type { Side } from '@/core/types'
import type { MoveEntry } from '../moveEntry'
import type { Translate } from '../thinking/mateScoreText'

/** A score as the side that is drawn upwards sees it. */
export type GraphScore = { side: 'red' | 'black' } & (
  | { key: 'cp'; value: number }
  | { key: 'mateIn' | 'matedIn' | 'mated' | 'beenMated'; count: number }
  /** The side itself has no move left. */
  | { key: 'stalemated' }
)

/** `scoreInfo` is for the opponent of the player who moved, and about the position given. */
export function graphScoreRecord(
  scoreInfo: ScoreInfo | null | undefined,
  moverSide: MoveEntry['side'],
  perspective: Side,
  fen: string | null = null,
): GraphScore | null {
  if (!scoreInfo) return null
  const { mate, cp } = scoreInfo.score
  const side = perspective === 'b' ? 'black' : 'red'
  // The score belongs to the mover's opponent, so it is turned round when the upward side itself
  // has moved: cp 80 after red's move is -80 for red.
  const isOwnMove = moverSide === perspective
  // Subtracting keeps 0 from becoming -0.
  if (mate === undefined) return { side, key: 'cp', value: isOwnMove ? 0 - cp : cp }

  // Mate in 0 means that the opponent, who is to move, has already lost; hence `<=` after an own
  // move. With -3 after an own move the opponent is mated in 3, which gives `mateIn` with count 3.
  const isWinning = isOwnMove ? mate <= 0 : mate > 0
  // Mate 0 also comes when the side to move is merely stuck. Without a position it can't be told
  // apart and reads as checkmate. The side named is the one to move, whatever the perspective.
  if (mate === 0 && fen && !isInCheck(fenToBoard(fen), fenToTurn(fen))) {
    return { side: fenToTurn(fen) === 'b' ? 'black' : 'red', key: 'stalemated' }
  }
  if (mate === 0) return { side, key: isWinning ? 'mated' : 'beenMated', count: 0 }
  return { side, key: isWinning ? 'mateIn' : 'matedIn', count: Math.abs(mate) }
}

export function graphScoreText(score: GraphScore | null, translate: Translate): string {
  if (!score) return ''
  if (score.key === 'stalemated') return translate(`gui.chessDbStatus.${score.side}Stalemate`)
  if (score.key !== 'cp') {
    const side = translate(`gui.evalBar.${score.side}`)
    return translate(`gui.scoreChart.${score.key}`, { side, n: score.count })
  }
  const label = translate(`gui.${score.side}ScoreShort`)
  // A negative number brings its own sign, and 0 gets none.
  const value = score.value > 0 ? `+${score.value}` : String(score.value)
  return translate('gui.scoreChart.cp', { label, value })
}
