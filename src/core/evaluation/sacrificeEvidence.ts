/*
 * Looks among the played moves for sacrifices that hold, and records the proof. Cheap tests come
 * first: the win percentages of the candidates, then exchanges counted on the board. What passes
 * is probed with one engine search for each capture, and the capture that leaves the mover worst
 * off supplies the record. The probes of all moves share one budget, and a cancellation at any
 * stage discards the whole result.
 */
import { isMoveText } from '@/core/board/moves'
import { fenToTurn } from '@/core/board/position'
import { fenChangePlayer, fenMovePiece } from '@/core/kestrune/position/position'
import { isFiniteNumber, roundToTenth } from '@/core/numbers'
import type { Side } from '@/core/types'
import type { Search, SearchRow } from './candidateSearch'
import { candidateWinPercents } from './candidateWins'
import { minCandidateDepth, type EngineMove } from './engineMoves'
import { listLegalMoves } from './legalMoves'
import type { BrilliantEvidence, SacrificePiece } from './nodeAnalysis'
import {
  exchangeLoss,
  fenPieceMap,
  materialBalance,
  pieceValueAt,
  sideOfPiece,
} from './pieceExchange'
import { normalizeScore } from './score'
import {
  isSacrificePiece,
  replayLine,
  SPECIAL_REVIEW_LIMITS,
  withoutEvidence,
  type EvidenceMap,
  type EvidenceOptions,
} from './specialEvidence'
import { countMaterial, scoreToWinPercent } from './winPercent'

export interface Sacrifice {
  square: string
  piece: SacrificePiece
  loss: number
  /** The opponent's moves that take it. */
  replies: string[]
}

/** The most valuable piece that a move gives up, whether it is the piece that moved or another. */
export function findSacrifice(position: string, move: string): Sacrifice | null {
  if (!isMoveText(move)) return null
  const target = move.slice(2)
  const gain = pieceValueAt(fenPieceMap(position).get(target) ?? '', target)
  const after = fenMovePiece(position, move)
  const pieces = fenPieceMap(after)
  const replies = listLegalMoves(after)

  let greatest: Sacrifice | null = null
  // Several replies can end on one square; the set has each exchange worked out once.
  for (const square of new Set(replies.map((reply) => reply.slice(2)))) {
    const letter = pieces.get(square)
    const piece = letter?.toLowerCase()
    if (!letter || !isSacrificePiece(piece) || sideOfPiece(letter) !== fenToTurn(position)) continue

    // If a knight (4) takes a rook (9) and is retaken, the exchange costs 9 - 4 = 5. Had the move
    // itself captured a cannon (4), a loss of 1 would remain.
    const loss = exchangeLoss(after, square) - gain
    if (loss < SPECIAL_REVIEW_LIMITS.sacrificeLoss || loss <= (greatest?.loss ?? 0)) continue
    if (square !== target && wasAlreadyHanging(position, square)) continue
    // The piece that moved is asked about on the square it came from, because `position` is still
    // the one before the move.
    if (!couldBeKept(position, square === target ? move.slice(0, 2) : square)) continue
    const captures = replies.filter((reply) => reply.endsWith(square))
    greatest = { square, piece, loss, replies: captures }
  }
  return greatest
}

function wasAlreadyHanging(position: string, square: string): boolean {
  return exchangeLoss(fenChangePlayer(position), square) >= SPECIAL_REVIEW_LIMITS.sacrificeLoss
}

/** A piece that every move loses, as behind a king in check, isn't given up. */
function couldBeKept(position: string, square: string): boolean {
  return listLegalMoves(position).some((move) => {
    // The piece may itself be the one that moves, so its exchange is counted where it then stands.
    const place = move.startsWith(square) ? move.slice(2) : square
    const loss = exchangeLoss(fenMovePiece(position, move), place)
    return loss < SPECIAL_REVIEW_LIMITS.sacrificeLoss
  })
}

/** Proves sacrifices by searching every capture that takes them. Gives nothing when it was cancelled. */
export async function collectSacrificeEvidence(
  options: EvidenceOptions,
): Promise<EvidenceMap<BrilliantEvidence> | null> {
  const { fen, moves, playedMoves = [], search, scoreType, cancelled } = options
  if (cancelled?.()) return null
  const evidence: EvidenceMap<BrilliantEvidence> = withoutEvidence(playedMoves)
  const wins = candidateWinPercents({
    fen,
    candidates: moves,
    depth: minCandidateDepth(moves),
    scoreType,
  })
  // `wins` runs parallel to `moves`, and its first entry serves as the best. If even that one
  // doesn't hold, no sacrifice is looked for.
  if (!search || !wins || wins[0] < SPECIAL_REVIEW_LIMITS.holding) return evidence

  let probes = 0
  for (const move of Object.keys(evidence)) {
    if (cancelled?.()) return null
    // A played move that isn't among the candidates has index -1, which reads undefined, and is
    // passed over below.
    const win = wins[moves.findIndex((candidate) => candidate.move === move)]
    if (win === undefined || wins[0] - win > SPECIAL_REVIEW_LIMITS.nearBest) continue
    const sacrifice = findSacrifice(fen, move)
    if (!sacrifice || hasCrushingAlternative(fen, move, moves, wins)) continue
    // Goes on instead of stopping, as a later sacrifice with fewer captures may still fit the
    // budget.
    if (probes + sacrifice.replies.length > SPECIAL_REVIEW_LIMITS.maxProbes) continue
    probes += sacrifice.replies.length
    evidence[move] = await probeSacrifice(move, sacrifice, { ...options, search })
    // A cancelled probe gives null just like a failed sacrifice, so the result must be dropped
    // before that null is taken for a verdict.
    if (cancelled?.()) return null
  }
  return evidence
}

/** Nobody needs a sacrifice where a plain move wins just as surely. */
function hasCrushingAlternative(
  fen: string,
  move: string,
  candidates: readonly EngineMove[],
  wins: readonly number[],
): boolean {
  // An alternative that gives up a piece itself isn't a plain move and doesn't count.
  return candidates.some(
    (other, index) =>
      other.move !== move &&
      wins[index] >= SPECIAL_REVIEW_LIMITS.crushing &&
      !findSacrifice(fen, other.move),
  )
}

type ProbeOptions = EvidenceOptions & { search: Search }

interface Reply {
  reply: string
  row: SearchRow
  depth: number
  /** The win percentage that the reply leaves the side that sacrificed. */
  win: number
}

/**
 * Turns the hardest reply into the record. Null means that some reply wasn't proved to hold, or
 * that the material came straight back without a mate.
 */
async function probeSacrifice(
  move: string,
  { piece, loss, replies }: Sacrifice,
  options: ProbeOptions,
): Promise<BrilliantEvidence | null> {
  const mover = fenToTurn(options.fen)
  // Taken before the move, so that whatever the move captures counts towards getting the material
  // back.
  const balance = materialBalance(options.fen, mover)
  const position = fenMovePiece(options.fen, move)
  const hardest = await findHardestReply(position, replies, options)
  if (!hardest) return null

  const { reply, row, depth, win } = hardest
  // A line that doesn't start with the reply is replaced by the reply alone. Unless there is a
  // mate, `regainedAtOnce` then turns the sacrifice down.
  const { line, position: end } = replayLine(position, row.pv?.[0] === reply ? row.pv : [reply])
  // The score is the opponent's, who is to move: mate -3 means the mover mates in 3, while mate 2
  // is the opponent's own and leaves `acceptedMate` null.
  const mate = normalizeScore(row.score)?.mate ?? 0
  const acceptedMate = mate < 0 ? -mate : null
  if (acceptedMate === null && regainedAtOnce(position, line, mover, balance)) return null
  const regains = materialBalance(end, mover) >= balance
  return { reply, piece, loss, acceptedWin: roundToTenth(win), acceptedMate, depth, line, regains }
}

/** Gives nothing unless the sacrifice holds against every reply. */
async function findHardestReply(
  position: string,
  replies: readonly string[],
  { search, depth = 0, movetime = 0, nodes = 0, scoreType, cancelled }: ProbeOptions,
): Promise<Reply | null> {
  const material = countMaterial(position)
  let hardest: Reply | null = null
  for (const reply of replies) {
    if (cancelled?.()) return null
    const limits = { depth, movetime, nodes }
    // With the search held to this one capture, its score tells what taking the piece is worth,
    // even if the opponent has better moves.
    const rows = await search({ fen: position, ...limits, multiPv: 1, searchMoves: [reply] })
    const row = rows.at(0)
    // A row for another move, a mere bound or a missing depth proves nothing, and one unproved
    // reply is enough to give up the sacrifice.
    if (row?.move !== reply || row.bound || !isFiniteNumber(row.depth)) return null
    if (row.depth < SPECIAL_REVIEW_LIMITS.minDepth) return null

    const score = normalizeScore(row.score)
    const opponentWin = scoreToWinPercent(score, row.wdl, { scoreType, material })
    // The percentage is the opponent's: 30 for them leaves the mover 70.
    if (opponentWin === null || 100 - opponentWin < SPECIAL_REVIEW_LIMITS.holding) return null
    const win = 100 - opponentWin
    if (!hardest || win < hardest.win) hardest = { reply, row, depth: row.depth, win }
  }
  return hardest
}

/** A piece that comes back with the next move was exchanged, not sacrificed. */
function regainedAtOnce(
  position: string,
  line: readonly string[],
  mover: Side,
  balance: number,
): boolean {
  // Without an answer to the reply, nothing shows that the material stays lost.
  if (line.length < 2) return true
  const after = replayLine(position, line, 2).position
  // Two moves are the reply and the mover's answer. From a level balance, a rook lost and a rook
  // taken back give -9 + 9 = 0, an exchange.
  return Math.abs(materialBalance(after, mover) - balance) < SPECIAL_REVIEW_LIMITS.sacrificeLoss
}
