/**
 * The search of one thread: principal variation search over a tree that is pruned where the outcome
 * seems clear and looked at more closely where it doesn't.
 */
import {
  KNIGHT,
  fromOf,
  height,
  kind,
  passMove,
  pieceAt,
  playMove,
  positionKey,
  side,
  squaresOf,
  stepAt,
  toOf,
  unmakeMove,
  unpassMove,
} from './board'
import { gainsAtLeast } from './exchange'
import {
  foundBound,
  foundDepth,
  foundEvaluation,
  foundMove,
  foundScore,
  lookUp,
  remember,
} from './hash'
import { clearLine, extendLine } from './line'
import { EXACT, LOWER, MATE, SURE_MATE, UPPER, fromTable, provesMate, toTable } from './mate'
import { REDUCTIONS } from './memory'
import { evaluate } from './network'
import { GO_ON, INFINITE, NO_EVALUATION, enterNode, liesBeyond, stopped } from './node'
import {
  Frame,
  followRow,
  frameAt,
  learnFrom,
  nextMove,
  noteFailure,
  noteMove,
  openMoves,
  quietHistory,
  rewardLast,
  rewardQuiet,
  skipQuiets,
} from './ordering'
import { quiesce } from './quiescence'
import { settings } from './settings'

/** Reductions are counted in parts of a ply. */
export const PLY: i32 = 1024

/** How much a change of the judgement teaches about the move that made it, and at most. */
const CHANGE_WEIGHT: i32 = 3
const MOST_FROM_CHANGE: i32 = 500

/** While a pass is being verified, no other one is tried above this ply. */
let verifyingUntil: i32 = 0

export function buildReductions(): void {
  for (let depth = 1; depth < 64; depth++) {
    for (let number = 1; number < 64; number++) {
      const reduction = 1.1 + (Math.log(depth) * Math.log(number)) / 1.72
      store<i32>(REDUCTIONS + <usize>((depth * 64 + number) << 2), <i32>(reduction * PLY))
    }
  }
}

export function reductionFor(depth: i32, number: i32): i32 {
  return load<i32>(REDUCTIONS + <usize>((min(depth, 63) * 64 + min(number, 63)) << 2))
}

export function search(alpha: i32, beta: i32, depth: i32, ply: i32, cutNode: bool): i32 {
  if (depth <= 0) return quiesce(alpha, beta, ply, true)
  const ending = enterNode(ply)
  if (ending != GO_ON) return ending
  // No line can be better than mating at once, or worse than being mated now.
  alpha = max(alpha, ply - MATE)
  beta = min(beta, MATE - ply - 1)
  if (alpha >= beta) return alpha

  const pv = beta - alpha > 1
  const frame = frameAt(ply)
  // A search that leaves a move out goes on with what the one around it knows of the position.
  if (frame.excluded == 0) {
    recall(frame, ply)
    const holds = frame.hashDepth >= depth || frame.mate
    if (!pv && holds && liesBeyond(frame.hashBound, frame.hashScore, beta)) {
      if (frame.hashScore >= beta) praiseHashMove(frame, depth, ply)
      return frame.hashScore
    }
    judge(frame, ply)
    if (!pv && !frame.checked) {
      const score = searchLess(frame, alpha, beta, depth, ply)
      if (score != GO_ON) return score
    }
  }
  frameAt(ply + 1).excluded = 0
  frameAt(ply + 2).killer = 0
  frameAt(ply + 2).secondKiller = 0
  // Without a move to start with, a shallower search finds one for the next time.
  if (frame.hashMove == 0 && depth >= 4 && (pv || cutNode)) depth--
  return searchMoves(frame, alpha, beta, depth, ply, cutNode)
}

function recall(frame: Frame, ply: i32): void {
  const known = lookUp(positionKey())
  frame.checked = stepAt(height).checked
  frame.hashMove = foundMove
  frame.hashBound = foundBound
  frame.hashDepth = foundDepth
  frame.hashScore = fromTable(foundScore, ply)
  frame.mate = provesMate(foundBound, foundScore) && isInTime(foundScore)
  frame.evaluation = known ? foundEvaluation : NO_EVALUATION
}

/** A proven mate can still come too late for the rule that ends quiet games. */
function isInTime(mate: i32): bool {
  return !settings.sixtyMoves || stepAt(height).quiet + MATE - abs(mate) < 120
}

function praiseHashMove(frame: Frame, depth: i32, ply: i32): void {
  const move = frame.hashMove
  if (move == 0 || pieceAt(toOf(move)) != 0 || pieceAt(fromOf(move)) == 0) return
  rewardQuiet(move, ply, min(80 * depth, 800))
}

function judge(frame: Frame, ply: i32): void {
  if (frame.checked) {
    frame.evaluation = NO_EVALUATION
    frame.improving = false
    return
  }
  if (frame.evaluation == NO_EVALUATION) {
    frame.evaluation = evaluate()
    remember(positionKey(), 0, 0, frame.evaluation, 0, 0)
  }
  const evaluation = frame.evaluation
  const better = liesBeyond(frame.hashBound, frame.hashScore, evaluation + 1)
  frame.judged = better ? frame.hashScore : evaluation
  const before = frameAt(ply - 2).evaluation
  frame.improving = before == NO_EVALUATION || evaluation > before
  praiseLastMove(evaluation, ply)
}

/** A quiet move that made its side stand better is worth trying elsewhere, one that cost something less. */
function praiseLastMove(evaluation: i32, ply: i32): void {
  const before = frameAt(ply - 1).evaluation
  if (before == NO_EVALUATION) return
  const bonus = -CHANGE_WEIGHT * (before + evaluation)
  rewardLast(max(-MOST_FROM_CHANGE, min(MOST_FROM_CHANGE, bonus)))
}

/** Tries to settle a node without looking at all of its moves; answers GO_ON when it can't. */
function searchLess(frame: Frame, alpha: i32, beta: i32, depth: i32, ply: i32): i32 {
  const judged = frame.judged
  if (depth <= 3 && judged + 120 * depth < alpha) {
    const score = quiesce(alpha, beta, ply, true)
    if (score <= alpha || stopped) return score
  }
  if (abs(beta) >= SURE_MATE) return GO_ON
  if (depth <= 8 && judged < SURE_MATE && judged - 45 * (depth - i32(frame.improving)) >= beta) {
    return (judged + beta) / 2
  }
  if (depth >= 3 && judged >= beta && frame.evaluation >= beta - 12 * depth + 80) {
    const score = searchPass(beta, depth, ply, judged)
    if (score != GO_ON) return score
  }
  if (depth < 5) return GO_ON
  const raised = beta + 130
  const doubtful = frame.hashDepth >= depth - 3 && frame.hashBound != 0 && frame.hashScore < raised
  return doubtful ? GO_ON : searchCaptures(frame, raised, depth - 4, ply)
}

/** Who has few pieces to move may wish that he could pass: no shortcut through it. */
function hasManyPieces(): bool {
  let count = 0
  for (let half = 0; half < 2; half++) {
    for (let squares = squaresOf(side, half); squares != 0; squares &= squares - 1) {
      if (kind(pieceAt(<i32>ctz(squares) + half * 45)) >= KNIGHT && ++count > 1) return true
    }
  }
  return false
}

/** Asks whether the side to move stands so well that it could even pass. */
function searchPass(beta: i32, depth: i32, ply: i32, judged: i32): i32 {
  if (ply < verifyingUntil || stepAt(height).move == 0 || !hasManyPieces()) return GO_ON
  const reduced = depth - 5 - depth / 3 - min((judged - beta) / 80, 3)
  frameAt(ply).played = followRow(0, 0)
  frameAt(ply + 1).excluded = 0
  passMove()
  const score = -search(-beta, 1 - beta, max(reduced, 1), ply + 1, true)
  unpassMove()
  if (stopped) return 0
  if (score < beta) return GO_ON
  const sure = score >= SURE_MATE ? beta : score
  if (verifyingUntil != 0 || depth < 14) return sure
  // Deep down, a pass that wouldn't hold up in play costs too much: prove it without passing.
  verifyingUntil = ply + (reduced * 3) / 4
  const proof = search(beta - 1, beta, reduced, ply, false)
  verifyingUntil = 0
  return proof >= beta || stopped ? sure : GO_ON
}

/** Looks for a capture that is good enough to spare the node its full search. */
function searchCaptures(frame: Frame, beta: i32, depth: i32, ply: i32): i32 {
  const hashMove = frame.hashMove
  const needed = beta - frame.evaluation
  let score = GO_ON
  openMoves(ply, hashMove, true)
  for (let move = nextMove(ply); move != 0; move = nextMove(ply)) {
    if (!gainsAtLeast(move, needed)) continue
    noteMove(frame, move)
    if (!playMove(move)) continue
    score = -quiesce(-beta, 1 - beta, ply + 1)
    if (score >= beta) score = -search(-beta, 1 - beta, depth, ply + 1, true)
    unmakeMove()
    if (stopped) return 0
    if (score < beta) continue
    remember(positionKey(), move, toTable(score, ply), frame.evaluation, depth + 1, LOWER)
    return score
  }
  return GO_ON
}

/** Whether a late move promises so little that it isn't even made. */
function isHopeless(
  frame: Frame,
  move: i32,
  history: i32,
  alpha: i32,
  depth: i32,
  number: i32,
  ply: i32,
): bool {
  if (pieceAt(toOf(move)) != 0) return depth <= 8 && !gainsAtLeast(move, -90 * depth)
  if (number >= (6 + (depth * depth * 3) / 2) / (frame.improving ? 1 : 2)) {
    skipQuiets(ply)
    return !frame.checked
  }
  const lateDepth = max(0, depth - reductionFor(depth, number + 1) / PLY)
  if (!frame.checked && lateDepth <= 6 && frame.evaluation + 90 + 75 * lateDepth <= alpha) {
    skipQuiets(ply)
    return true
  }
  if (lateDepth <= 4 && history < -2200 * depth) return true
  return lateDepth <= 8 && !gainsAtLeast(move, -20 * lateDepth * lateDepth)
}

/** Where every other move is clearly worse, the best one deserves a closer look. */
function searchOthers(frame: Frame, move: i32, depth: i32, ply: i32, cutNode: bool): i32 {
  const bar = frame.hashScore - 2 * depth
  frame.excluded = move
  const others = search(bar - 1, bar, (depth - 1) / 2, ply, cutNode)
  frame.excluded = 0
  // The search above used this ply's list of moves: open it again and pass over the first.
  openMoves(ply, move, false)
  nextMove(ply)
  return others - bar
}

function isProven(frame: Frame, depth: i32): bool {
  return (
    frame.excluded == 0 &&
    depth >= 7 &&
    frame.hashDepth >= depth - 3 &&
    (frame.hashBound & LOWER) != 0 &&
    abs(frame.hashScore) < SURE_MATE
  )
}

function reductionOf(
  frame: Frame,
  quiet: bool,
  history: i32,
  depth: i32,
  number: i32,
  pv: bool,
  cutNode: bool,
): i32 {
  let reduction = reductionFor(depth, number) - (quiet ? history / 10 : PLY)
  if (pv) reduction -= PLY
  if (cutNode) reduction += 1300
  if (!frame.improving) reduction += 500
  if (frame.hashCaptures) reduction += PLY
  if (frame.checked || stepAt(height).checked) reduction -= PLY
  return reduction / PLY
}

function searchMoves(
  frame: Frame,
  alpha: i32,
  beta: i32,
  depth: i32,
  ply: i32,
  cutNode: bool,
): i32 {
  const pv = beta - alpha > 1
  const oldAlpha = alpha
  const hashMove = frame.hashMove
  const excluded = frame.excluded
  let best = -INFINITE
  let bestMove = 0
  let number = 0
  frame.hashCaptures = hashMove != 0 && pieceAt(toOf(hashMove)) != 0
  openMoves(ply, hashMove, false)
  for (let move = nextMove(ply); move != 0; move = nextMove(ply)) {
    if (move == excluded) continue
    const quiet = pieceAt(toOf(move)) == 0
    const history = quiet ? quietHistory(move, ply) : 0
    if (best > -SURE_MATE && isHopeless(frame, move, history, alpha, depth, number, ply)) continue

    let extension = 0
    if (move == hashMove && isProven(frame, depth)) {
      const lead = searchOthers(frame, move, depth, ply, cutNode)
      if (stopped) return 0
      const bar = frame.hashScore - 2 * depth
      if (lead < 0) extension = 1
      else if (bar >= beta) return bar
      else if (frame.hashScore >= beta) extension = -1
    }

    noteMove(frame, move)
    if (!playMove(move)) continue
    number++
    if (extension == 0 && depth <= 10 && stepAt(height).checked) extension = 1
    const full = depth - 1 + extension
    let score = alpha + 1
    if (number > 1 || !pv) {
      let reduced = full
      if (depth >= 2 && number > (pv ? 3 : 1)) {
        const reduction = reductionOf(frame, quiet, history, depth, number, pv, cutNode)
        reduced = min(max(full - reduction, 1), full)
      }
      const expectsCut = reduced < full || !cutNode
      score = -search(-alpha - 1, -alpha, reduced, ply + 1, expectsCut)
      if (score > alpha && reduced < full) {
        score = -search(-alpha - 1, -alpha, full, ply + 1, !cutNode)
      }
    }
    if (pv && score > alpha) score = -search(-beta, -alpha, full, ply + 1, false)
    unmakeMove()
    if (stopped) return 0

    if (score > best) {
      best = score
      // Who is mated whatever he does holds out for as long as he can.
      bestMove = score > alpha || score <= -SURE_MATE ? move : 0
      if (score > alpha) {
        if (pv) extendLine(ply, move)
        if (score >= beta) break
        alpha = score
      }
    }
    noteFailure(frame, move)
  }

  // Whoever can't move has lost, in check or not.
  if (number == 0) return excluded != 0 ? alpha : ply - MATE
  if (best >= beta) learnFrom(bestMove, ply, depth)
  if (excluded != 0) return best
  if (frame.mate && (frame.hashScore > 0 ? best < frame.hashScore : best > frame.hashScore)) {
    best = frame.hashScore
    bestMove = hashMove
    clearLine(ply + 1)
    if (pv) extendLine(ply, hashMove)
  }
  const bound = best >= beta ? LOWER : best > oldAlpha ? EXACT : UPPER
  remember(positionKey(), bestMove, toTable(best, ply), frame.evaluation, depth, bound)
  return best
}
