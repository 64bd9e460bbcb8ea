/*
 * Turns the evidence for special moves into a plain object that can be stored with a game, and
 * puts it back on the tree's nodes. Entries find their node by its index in the list, so writing
 * and reading need the nodes in the same order; the position stored beside the index catches a
 * mismatch. Reading takes nothing for granted: moves must be legal, numbers in range and lines
 * playable. It has to follow applyRow from cacheRows.ts, which clears a node's evidence when it
 * sets a score.
 */
import { fenMovePiece } from '@/core/kestrune/position/position'
import { isFiniteNumber } from '@/core/numbers'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { listLegalMoves } from './legalMoves'
import { replayLine } from './replayLine'
import {
  isSacrificePiece,
  SPECIAL_REVIEW_LIMITS,
  type BrilliantEvidence,
  type GreatEvidence,
  type MoveEvidence,
  type SpecialMoveEvidence,
} from './specialEvidence'

/** The evidence for special moves, with the number of each entry's node. */
export interface CachedEvidence {
  v: 1
  entries: (SpecialMoveEvidence & { i: number })[]
}

/**
 * Null means that there is nothing to store.
 */
export function encodeEvidence(nodes: readonly MoveTreeNode[]): CachedEvidence | null {
  const entries = nodes.flatMap((node, i) => {
    const evidence = node.specialMoveEvidence
    // Evidence gathered for another position than the node's present one is stale and isn't
    // written.
    if (!evidence || evidence.fen !== node.getFen()) return []
    // A move with neither kind of evidence is left out, and a node left with no moves gets no
    // entry.
    const proved = Object.entries(evidence.moves).filter(
      ([, { brilliant, great }]) => brilliant ?? great,
    )
    return proved.length > 0 ? [{ i, fen: evidence.fen, moves: Object.fromEntries(proved) }] : []
  })
  return entries.length > 0 ? { v: 1, entries } : null
}

/** Takes over what fits the tree, move by move, and drops the rest. */
export function applySpecialEvidence(nodes: readonly MoveTreeNode[], section: unknown): void {
  if (!isJsonObject(section) || section.v !== 1 || !Array.isArray(section.entries)) return
  for (const entry of section.entries) {
    if (!isJsonObject(entry) || !isJsonObject(entry.moves)) continue
    // A negative, fractional or too large index finds no node, and the entry is dropped below.
    const node = typeof entry.i === 'number' ? nodes[entry.i] : undefined
    const fen = node?.getFen()
    if (!node || !fen || entry.fen !== fen) continue
    const moves = decodeMoves(fen, entry.moves)
    // This replaces the node's evidence as a whole, so of two entries for one node the later wins.
    // When no move survives, the node keeps what it had.
    if (Object.keys(moves).length > 0) node.specialMoveEvidence = { fen, moves }
  }
}

function decodeMoves(fen: string, stored: JsonObject): Record<string, MoveEvidence> {
  const moves: Record<string, MoveEvidence> = {}
  // Going through the legal moves rather than the stored keys drops illegal ones, and fenMovePiece
  // is only given moves that can be played.
  for (const move of listLegalMoves(fen)) {
    const evidence = stored[move]
    const known = isJsonObject(evidence) ? decodeMove(fenMovePiece(fen, move), evidence) : null
    if (known) moves[move] = known
  }
  return moves
}

/** A move with one bad part loses the good one too. */
function decodeMove(positionAfter: string, { great, brilliant }: JsonObject): MoveEvidence | null {
  // Undefined stands for a part that wasn't stored, null for one that was stored but is unusable;
  // the checks below rely on this difference.
  const knownGreat = isPresent(great) ? decodeGreat(great) : undefined
  const knownBrilliant = isPresent(brilliant)
    ? decodeBrilliant(positionAfter, brilliant)
    : undefined
  if (knownGreat === null || knownBrilliant === null) return null
  if (!knownGreat && !knownBrilliant) return null
  return {
    ...(knownGreat && { great: knownGreat }),
    ...(knownBrilliant && { brilliant: knownBrilliant }),
  }
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null
}

function decodeGreat(value: unknown): GreatEvidence | null {
  if (!isJsonObject(value)) return null
  const { shallowDepth, shallowGap, confirmDepth, confirmGap } = value
  if (!isDepth(shallowDepth) || !isGap(shallowGap)) return null
  // The confirming depth and gap come as a pair: with both missing the shallow result stands
  // alone, with just one of them the evidence is refused.
  if (!isPresent(confirmDepth) && !isPresent(confirmGap)) return { shallowDepth, shallowGap }
  if (!isDepth(confirmDepth) || !isGap(confirmGap)) return null
  return { shallowDepth, shallowGap, confirmDepth, confirmGap }
}

function isDepth(value: unknown, least = 1): value is number {
  return isFiniteNumber(value) && Number.isInteger(value) && value >= least
}

function isGap(value: unknown): value is number {
  // A gap may be negative, down to -100.
  return isFiniteNumber(value) && Math.abs(value) <= 100
}

function decodeBrilliant(positionAfter: string, value: unknown): BrilliantEvidence | null {
  if (!isJsonObject(value)) return null
  const { reply, piece, loss, acceptedWin, acceptedMate = null, depth, line, regains } = value
  if (!isSacrificePiece(piece) || typeof regains !== 'boolean') return null
  // The limits in force now decide, so raising one also drops stored evidence that falls below it.
  if (!isFiniteNumber(loss) || loss < SPECIAL_REVIEW_LIMITS.sacrificeLoss) return null
  if (!isFiniteNumber(acceptedWin) || acceptedWin < 0 || acceptedWin > 100) return null
  // Null means no mate; otherwise it must be a whole number of at least 1.
  if (acceptedMate !== null && !isDepth(acceptedMate)) return null
  if (!isDepth(depth, SPECIAL_REVIEW_LIMITS.minDepth)) return null
  // The line has to open with the reply, which also proves that the reply is a string.
  if (!isLine(line) || line[0] !== reply) return null
  const replayed = replayLine(positionAfter, line).line
  // The line is replayed from the position after the move. If fewer moves come back than were
  // stored, the evidence is refused rather than shortened.
  if (replayed.length !== line.length) return null
  return { reply, piece, loss, acceptedWin, acceptedMate, depth, line: replayed, regains }
}

function isLine(value: unknown): value is string[] {
  return Array.isArray(value) && value.length > 0 && value.every((move) => typeof move === 'string')
}
