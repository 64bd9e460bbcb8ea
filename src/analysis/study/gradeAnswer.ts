import { makeMoveByUci } from '@/core/board/moves'
import { oppositeSide } from '@/core/board/pieces'
import { boardToFen, fenToBoard, fenToTurn } from '@/core/board/position'
import {
  CLASSIFICATION_THRESHOLDS,
  classifyMove,
  type MoveClass,
} from '@/core/evaluation/moveClass'
import { capWinPercent } from '@/core/evaluation/winPercent'
import { isFiniteNumber } from '@/core/numbers'
import type { MoveWins, ReadableCard, StudyCard } from './studyCard'

/** Rows beyond it are shown only where they say more than that a move is weak. */
export const ANSWER_ROWS_LIMIT = 6

/** How good a move is in a card's position. Win percentages are those of the player who makes it. */
export interface CardAssessment {
  /** Counts as a right answer. */
  accepted: boolean
  before: number | null
  after: number | null
  loss: number | null
  grade: MoveClass | null
}

type AnswerRole = 'unscored' | 'best' | 'alt' | 'played' | 'weak'

export interface AnswerRow {
  move: string
  win: number | null
  accepted: boolean
  /** In the game. */
  played: boolean
  /** By the user. */
  yours: boolean
  best: boolean
  loss: number | null
  grade: MoveClass | null
  role: AnswerRole | null
}

export interface AnswerRowsOptions {
  playedUci?: string | null
  /** What was found out since the card was loaded. */
  extraWins?: MoveWins | null
  limit?: number
}

export function assessCardMove(
  card: ReadableCard,
  move: string,
  extraWins?: MoveWins | null,
): CardAssessment {
  const before = card.winBefore
  const after = knownWin(card, move, extraWins)
  const cappedBefore = capWinPercent(before)
  const cappedAfter = capWinPercent(after)
  return {
    accepted: card.acceptMoves.includes(move),
    before,
    after,
    loss:
      cappedBefore === null || cappedAfter === null
        ? null
        : Math.max(0, cappedBefore - cappedAfter),
    grade: classifyMove(cappedBefore, cappedAfter, { isBestMove: move === card.bestMove }),
  }
}

export function knownWin(
  { wins }: ReadableCard,
  move: string,
  extraWins?: MoveWins | null,
): number | null {
  return [extraWins?.[move], wins[move]].find(isFiniteNumber) ?? null
}

/** Whether a move that leaves this much is good enough; null when that can't be told. */
export function isAcceptableWin(
  { winBefore }: Pick<ReadableCard, 'winBefore'>,
  win: number | null,
): boolean | null {
  if (winBefore === null || win === null) return null
  return capWinPercent(winBefore) - capWinPercent(win) < CLASSIFICATION_THRESHOLDS.good
}

/** The moves worth comparing with an answer, best first. */
export function buildAnswerRows(
  card: StudyCard | null,
  { playedUci, extraWins, limit = ANSWER_ROWS_LIMIT }: AnswerRowsOptions = {},
): AnswerRow[] {
  if (!card || card.broken) return []
  const { candidates, acceptMoves, bestMove, playedMove } = card
  const listed = candidates.map(({ move }) => move)
  const named = [...listed, ...acceptMoves, bestMove, playedMove, playedUci]
  const moves = new Set(named.flatMap((move) => move || []))
  const rows = [...moves].map((move): AnswerRow => {
    const { accepted, after: win, loss, grade } = assessCardMove(card, move, extraWins)
    const played = move === playedMove
    const best = move === bestMove && accepted
    const role = roleOf({ win, accepted, best, played })
    return { move, win, accepted, played, yours: move === playedUci, best, loss, grade, role }
  })
  return withoutSpareRows(rows.toSorted(compareRows), limit)
}

type Judged = Pick<AnswerRow, 'win' | 'accepted' | 'best' | 'played'>

function roleOf({ win, accepted, best, played }: Judged): AnswerRole | null {
  if (win === null && accepted) return 'unscored'
  if (best) return 'best'
  if (accepted) return 'alt'
  if (played) return 'played'
  return win === null ? null : 'weak'
}

/** Among moves that are equally good, the card's own words come first. */
const ROLE_ORDER: readonly (AnswerRole | null)[] = ['best', 'alt', 'played']

function compareRows(a: AnswerRow, b: AnswerRow): number {
  const byWin = (b.win ?? -1) - (a.win ?? -1)
  return byWin || rankOf(a) - rankOf(b)
}

function rankOf({ role }: AnswerRow): number {
  const rank = ROLE_ORDER.indexOf(role)
  return rank < 0 ? ROLE_ORDER.length : rank
}

function withoutSpareRows(rows: readonly AnswerRow[], limit: number): AnswerRow[] {
  const isSpare = ({ role, yours }: AnswerRow) => role === 'weak' && !yours
  let room = limit - rows.filter((row) => !isSpare(row)).length
  return rows.filter((row) => !isSpare(row) || room-- > 0)
}

/** The position after a move; the card's own without one. */
export function fenAfterMove({ fen }: ReadableCard, move: string | null): string {
  if (!move) return fen
  return boardToFen(makeMoveByUci(fenToBoard(fen), move), oppositeSide(fenToTurn(fen)))
}
