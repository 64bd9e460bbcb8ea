import { isMoveText } from '@/core/board/moves'
import { fenToTurn } from '@/core/board/position'
import { type MoveClass, readMoveClass } from '@/core/evaluation/moveClass'
import type { ScoreInfo, ScoreType } from '@/core/evaluation/score'
import { candidateWinPercent, nodeWinPercent, winPercentAfter } from '@/core/evaluation/winPercent'
import { isFiniteNumber } from '@/core/numbers'
import type { GameRecord, RecordMeta } from '@/core/records/gameRecord'
import { isJsonObject, trimText } from '@/core/records/jsonValue'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { Side } from '@/core/types'

/** Win percentages by move, for the side to move before it. */
export type MoveWins = Readonly<Record<string, number>>

export interface CardCandidate {
  move: string
  win: number | null
  accepted: boolean
}

interface CardOfRecord {
  id: string
  record: GameRecord
  side: Side
  /** Any of them is a right answer. */
  acceptMoves: readonly string[]
  candidates: readonly CardCandidate[]
  /** How many moves led to the position in its game. */
  originPly: number | null
}

/** Its position can't be read, so it can be neither shown nor judged. */
export interface BrokenCard extends CardOfRecord {
  broken: true
}

/** A position to find the best move in, and what is known about the moves. */
export interface ReadableCard extends CardOfRecord {
  broken: false
  title: string
  fen: string
  bestMove: string | null
  wins: MoveWins
  /** Of the candidates, when they come from a thorough analysis. */
  thoroughDepth: number | null
  scoreInfo: ScoreInfo | null
  scoreType: ScoreType | null
  winBefore: number | null
  /** What was played in the game, and how good it was. */
  playedMove: string | null
  classification: MoveClass | null
  originTitle: string
  originRecordId: string | null
  /** The moves from the start of the game, separated by blanks. */
  originPath: string
}

export type StudyCard = BrokenCard | ReadableCard

/** What stands in the record's own words goes before what its analysis says. */
export function cardFromRecord(record: GameRecord): StudyCard {
  const { id, meta } = record
  const originPly = finite(record.origin_ply)
  const root = moveTreeFromContent(record.content)
  const fen = root?.getFen()
  if (!root || !fen) {
    return { id, record, broken: true, side: 'w', acceptMoves: [], candidates: [], originPly: null }
  }

  const engineMoves = (root.engineMoves ?? []).filter(({ move }) => move)
  const bestMove = readMove(meta.best_move) ?? engineMoves.at(0)?.move ?? null
  const playedMove = readMove(meta.played_move)
  const wins = collectWins(root, meta, { bestMove, playedMove })
  const acceptMoves = readAcceptedMoves(meta)
  const candidates = new Map<string, CardCandidate>()
  for (const { move, accepted } of engineMoves) {
    if (candidates.has(move)) continue
    candidates.set(move, { move, win: wins[move] ?? null, accepted: accepted !== false })
  }

  return {
    id,
    record,
    broken: false,
    title: record.title,
    fen,
    side: meta.side === 'w' || meta.side === 'b' ? meta.side : fenToTurn(fen),
    bestMove,
    acceptMoves: acceptMoves.length === 0 && bestMove ? [bestMove] : acceptMoves,
    wins,
    candidates: [...candidates.values()],
    thoroughDepth: finite(root.thoroughDepth),
    scoreInfo: root.scoreInfo,
    scoreType: root.scoreInfo?.scoreType ?? null,
    winBefore: finite(meta.win_before) ?? nodeWinPercent(root),
    playedMove,
    classification: readMoveClass(meta.classification),
    originTitle: trimText(meta.origin_title),
    originRecordId: record.origin_record_id ?? null,
    originPath: record.origin_path ?? '',
    originPly,
  }
}

/** The moves that the record names as right answers. */
export function readAcceptedMoves({ accept_moves: moves }: RecordMeta): string[] {
  return Array.isArray(moves) ? [...new Set(moves.flatMap((move) => readMove(move) ?? []))] : []
}

/** The win percentages that the record itself keeps. */
export function readMoveWins({ move_win_rates: rates }: RecordMeta): MoveWins {
  if (!isJsonObject(rates)) return {}
  const known = Object.entries(rates).filter((entry): entry is [string, number] =>
    isFiniteNumber(entry[1]),
  )
  return Object.fromEntries(known)
}

function collectWins(
  root: MoveTreeNode,
  meta: RecordMeta,
  { bestMove, playedMove }: Pick<ReadableCard, 'bestMove' | 'playedMove'>,
): MoveWins {
  const wins: Record<string, number> = {}
  const learn = (move: string | null, win: unknown) => {
    if (move && isFiniteNumber(win)) wins[move] = win
  }
  for (const candidate of root.engineMoves ?? []) {
    learn(candidate.move, candidateWinPercent(root, candidate))
  }
  for (const child of root.next) {
    if (!Object.hasOwn(wins, child.move)) learn(child.move, winPercentAfter(child))
  }
  learn(bestMove, meta.win_before)
  learn(playedMove, meta.win_after)
  return { ...wins, ...readMoveWins(meta) }
}

function readMove(value: unknown): string | null {
  return typeof value === 'string' && isMoveText(value) ? value : null
}

function finite(value: unknown): number | null {
  return isFiniteNumber(value) ? value : null
}
