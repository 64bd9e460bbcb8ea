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
import { exchangeGain } from './exchange'
import {
  EXACT,
  LOWER,
  UPPER,
  foundBound,
  foundDepth,
  foundEvaluation,
  foundMove,
  foundScore,
  lookUp,
  remember,
} from './hash'
import { shouldStop } from './limits'
import { clearLine, extendLine } from './line'
import { MAX_PLY, REDUCTIONS } from './memory'
import {
  Frame,
  TRIED_CAPTURES,
  TRIED_QUIETS,
  followRow,
  frameAt,
  nextMove,
  openMoves,
  quietHistory,
  rewardCapture,
  rewardQuiet,
  setKiller,
  skipQuiets,
} from './ordering'
import { evaluate } from './network'
import { NO_VERDICT, repetitionScore } from './repetition'
import { settings } from './settings'

export const MATE: i32 = 30000
export const SURE_MATE: i32 = MATE - 2 * MAX_PLY
const INFINITE: i32 = 32000
const NO_EVALUATION: i32 = 32001

export let nodes: i64 = 0
export let deepest: i32 = 0
/** Set once the search has to end; every value returned after that is void. */
export let stopped: bool = false

let verifyingUntil: i32 = 0

export function beginSearch(): void {
  nodes = 0
  stopped = false
  verifyingUntil = 0
}

export function beginIteration(): void {
  deepest = 0
}

function visit(ply: i32): void {
  nodes++
  if (ply > deepest) deepest = ply
  if ((nodes & 511) == 0 && shouldStop(nodes)) stopped = true
}

export function buildReductions(): void {
  for (let depth = 1; depth < 64; depth++) {
    for (let number = 1; number < 64; number++) {
      const reduction = 0.6 + (Math.log(depth) * Math.log(number)) / 2.1
      store<i32>(REDUCTIONS + <usize>((depth * 64 + number) << 2), <i32>(reduction * 1024))
    }
  }
}

export function reductionFor(depth: i32, number: i32): i32 {
  return load<i32>(REDUCTIONS + <usize>((min(depth, 63) * 64 + min(number, 63)) << 2))
}

/** Mates are stored as seen from their own position, since the same one is reached on many plies. */
function toTable(score: i32, ply: i32): i32 {
  if (score >= SURE_MATE) return score + ply
  return score <= -SURE_MATE ? score - ply : score
}

function fromTable(score: i32, ply: i32): i32 {
  if (score >= SURE_MATE) return score - ply
  return score <= -SURE_MATE ? score + ply : score
}

/** Without a piece that can cross the river, passing may be the best move: no shortcut through it. */
function hasAttackers(): bool {
  for (let half = 0; half < 2; half++) {
    for (let squares = squaresOf(side, half); squares != 0; squares &= squares - 1) {
      if (kind(pieceAt(<i32>ctz(squares) + half * 45)) >= KNIGHT) return true
    }
  }
  return false
}

function isDrawnByMoveCount(checked: bool): bool {
  return settings.sixtyMoves && !checked && stepAt(height).quiet >= 120
}

function remembersFor(frame: Frame, move: i32): void {
  frame.played = followRow(pieceAt(fromOf(move)), toOf(move))
}

function cutsOff(bound: i32, score: i32, beta: i32): bool {
  return (bound & (score >= beta ? LOWER : UPPER)) != 0
}

function rewardBest(
  best: i32,
  ply: i32,
  depth: i32,
  triedQuiets: usize,
  quiets: i32,
  triedCaptures: usize,
  captures: i32,
): void {
  const bonus = min(160 * depth - 100, 1600)
  if (pieceAt(toOf(best)) == 0) {
    setKiller(ply, best)
    rewardQuiet(best, ply, bonus)
    for (let i = 0; i < quiets; i++)
      rewardQuiet(load<u16>(triedQuiets + <usize>(i << 1)), ply, -bonus)
  } else {
    rewardCapture(best, bonus)
  }
  for (let i = 0; i < captures; i++)
    rewardCapture(load<u16>(triedCaptures + <usize>(i << 1)), -bonus)
}

/** Plays out captures until the position is calm enough to be judged. */
export function quiesce(alpha: i32, beta: i32, ply: i32): i32 {
  visit(ply)
  if (stopped) return 0
  clearLine(ply)
  const checked = stepAt(height).checked
  const repeated = repetitionScore(ply)
  if (repeated != NO_VERDICT) return repeated
  if (isDrawnByMoveCount(checked)) return 0
  if (ply >= MAX_PLY) return checked ? 0 : evaluate()

  const pv = beta - alpha > 1
  const key = positionKey()
  let hashMove = 0
  let evaluation = NO_EVALUATION
  let hashBound = 0
  let hashScore = 0
  if (lookUp(key)) {
    hashMove = foundMove
    evaluation = foundEvaluation
    hashBound = foundBound
    hashScore = fromTable(foundScore, ply)
    if (!pv && cutsOff(hashBound, hashScore, beta)) return hashScore
  }

  let best = -INFINITE
  if (!checked) {
    if (evaluation == NO_EVALUATION) evaluation = evaluate()
    best = evaluation
    if (
      hashBound != 0 &&
      abs(hashScore) < SURE_MATE &&
      (hashBound & (hashScore > best ? LOWER : UPPER)) != 0
    ) {
      best = hashScore
    }
    if (best >= beta) {
      if (hashBound == 0) remember(key, 0, toTable(best, ply), evaluation, 0, LOWER)
      return best
    }
    alpha = max(alpha, best)
  } else {
    evaluation = NO_EVALUATION
  }
  const hope = best + 120

  let bestMove = 0
  let legal = 0
  openMoves(ply, hashMove, !checked)
  const frame = frameAt(ply)
  for (let move = nextMove(ply); move != 0; move = nextMove(ply)) {
    if (best > -SURE_MATE) {
      if (checked && legal > 0 && pieceAt(toOf(move)) == 0) {
        skipQuiets(ply)
        if (legal > 2) continue
      }
      const gain = exchangeGain(move)
      if (gain < 0) continue
      if (!checked && hope + gain <= alpha) {
        best = max(best, hope + gain)
        continue
      }
    }
    remembersFor(frame, move)
    if (!playMove(move)) continue
    legal++
    const score = -quiesce(-beta, -alpha, ply + 1)
    unmakeMove()
    if (stopped) return 0
    if (score <= best) continue
    best = score
    if (score <= alpha) continue
    bestMove = move
    if (pv) extendLine(ply, move)
    if (score >= beta) break
    alpha = score
  }
  if (checked && legal == 0) return ply - MATE
  remember(key, bestMove, toTable(best, ply), evaluation, 0, best >= beta ? LOWER : UPPER)
  return best
}

/** Asks whether the side to move stands so well that it could even pass. */
function passHolds(beta: i32, depth: i32, ply: i32, evaluation: i32): i32 {
  const reduced = depth - 4 - depth / 3 - min((evaluation - beta) / 120, 3)
  frameAt(ply).played = followRow(0, 0)
  passMove()
  const score = -search(-beta, 1 - beta, reduced, ply + 1, true)
  unpassMove()
  if (stopped || score < beta) return -INFINITE
  const sure = score >= SURE_MATE ? beta : score
  if (verifyingUntil != 0 || depth < 14) return sure
  // Deep down, a pass that wouldn't hold up in play costs too much: prove it without passing.
  verifyingUntil = ply + (reduced * 3) / 4
  const proof = search(beta - 1, beta, reduced, ply, false)
  verifyingUntil = 0
  return proof >= beta ? sure : -INFINITE
}

/** Looks for a capture that is good enough to spare the node its full search. */
function captureHolds(beta: i32, depth: i32, ply: i32, hashMove: i32, needed: i32): i32 {
  openMoves(ply, hashMove, true)
  const frame = frameAt(ply)
  for (let move = nextMove(ply); move != 0; move = nextMove(ply)) {
    if (move == frame.excluded || exchangeGain(move) < needed) continue
    remembersFor(frame, move)
    if (!playMove(move)) continue
    let score = -quiesce(-beta, 1 - beta, ply + 1)
    if (score >= beta) score = -search(-beta, 1 - beta, depth, ply + 1, true)
    unmakeMove()
    if (stopped) return -INFINITE
    if (score >= beta) return score
  }
  return -INFINITE
}

export function search(alpha: i32, beta: i32, depth: i32, ply: i32, cutNode: bool): i32 {
  if (depth <= 0) return quiesce(alpha, beta, ply)
  visit(ply)
  if (stopped) return 0
  clearLine(ply)
  const checked = stepAt(height).checked
  const repeated = repetitionScore(ply)
  if (repeated != NO_VERDICT) return repeated
  if (isDrawnByMoveCount(checked)) return 0
  if (ply >= MAX_PLY) return checked ? 0 : evaluate()
  alpha = max(alpha, ply - MATE)
  beta = min(beta, MATE - ply - 1)
  if (alpha >= beta) return alpha

  const pv = beta - alpha > 1
  const frame = frameAt(ply)
  const excluded = frame.excluded
  const key = positionKey()
  let hashMove = 0
  let hashBound = 0
  let hashScore = 0
  let hashDepth = 0
  let evaluation = NO_EVALUATION
  if (excluded == 0 && lookUp(key)) {
    hashMove = foundMove
    hashBound = foundBound
    hashDepth = foundDepth
    hashScore = fromTable(foundScore, ply)
    evaluation = foundEvaluation
    if (!pv && hashDepth >= depth && cutsOff(hashBound, hashScore, beta)) {
      if (hashScore >= beta && hashMove != 0 && isQuietHere(hashMove))
        rewardQuiet(hashMove, ply, min(80 * depth, 800))
      return hashScore
    }
  }

  frameAt(ply + 1).excluded = 0
  frameAt(ply + 2).killer = 0
  frameAt(ply + 2).secondKiller = 0

  let judged = 0
  let improving = false
  if (checked) {
    evaluation = NO_EVALUATION
    frame.evaluation = NO_EVALUATION
  } else {
    if (excluded != 0) {
      evaluation = frame.evaluation
    } else if (evaluation == NO_EVALUATION) {
      evaluation = evaluate()
      remember(key, 0, 0, evaluation, 0, 0)
    }
    frame.evaluation = evaluation
    judged = evaluation
    if (hashBound != 0 && (hashBound & (hashScore > judged ? LOWER : UPPER)) != 0)
      judged = hashScore
    const before = frameAt(ply - 2).evaluation
    improving = before == NO_EVALUATION || evaluation > before
  }

  if (!pv && !checked && excluded == 0) {
    if (depth <= 3 && judged + 180 * depth < alpha) {
      const score = quiesce(alpha, beta, ply)
      if (score <= alpha) return score
      if (stopped) return 0
    }
    if (
      depth <= 8 &&
      judged - 65 * (depth - i32(improving)) >= beta &&
      judged < SURE_MATE &&
      beta > -SURE_MATE
    ) {
      return (judged + beta) / 2
    }
    if (
      depth >= 3 &&
      judged >= beta &&
      evaluation >= beta - 12 * depth + 80 &&
      beta > -SURE_MATE &&
      ply >= verifyingUntil &&
      stepAt(height).move != 0 &&
      hasAttackers()
    ) {
      const score = passHolds(beta, depth, ply, judged)
      if (score > -INFINITE) return score
      if (stopped) return 0
    }
  }
  if (hashMove == 0 && depth >= 4 && (pv || cutNode)) depth--

  if (!pv && !checked && excluded == 0 && depth >= 5 && abs(beta) < SURE_MATE) {
    const raised = beta + 130
    if (!(hashBound != 0 && hashDepth >= depth - 3 && hashScore < raised)) {
      const score = captureHolds(raised, depth - 4, ply, hashMove, raised - evaluation)
      if (stopped) return 0
      if (score > -INFINITE) {
        remember(key, 0, toTable(score, ply), evaluation, depth - 3, LOWER)
        return score
      }
    }
  }

  let best = -INFINITE
  let bestMove = 0
  let number = 0
  let quiets = 0
  let captures = 0
  const triedQuiets = changetype<usize>(frame) + TRIED_QUIETS
  const triedCaptures = changetype<usize>(frame) + TRIED_CAPTURES
  const oldAlpha = alpha
  openMoves(ply, hashMove, false)
  for (let move = nextMove(ply); move != 0; move = nextMove(ply)) {
    if (move == excluded) continue
    const quiet = pieceAt(toOf(move)) == 0
    const history = quiet ? quietHistory(move, ply) : 0
    const lateDepth = max(0, depth - reductionFor(depth, number + 1) / 1024)

    if (best > -SURE_MATE) {
      if (quiet) {
        if (number >= (3 + depth * depth) / (improving ? 1 : 2)) {
          skipQuiets(ply)
          if (!checked) continue
        }
        if (!checked && lateDepth <= 6 && evaluation + 90 + 75 * lateDepth <= alpha) {
          skipQuiets(ply)
          continue
        }
        if (lateDepth <= 4 && history < -2200 * depth) continue
        if (lateDepth <= 8 && exchangeGain(move) < -20 * lateDepth * lateDepth) continue
      } else if (depth <= 8 && exchangeGain(move) < -90 * depth) {
        continue
      }
    }

    let extension = 0
    if (
      move == hashMove &&
      excluded == 0 &&
      depth >= 7 &&
      hashDepth >= depth - 3 &&
      (hashBound & LOWER) != 0 &&
      abs(hashScore) < SURE_MATE
    ) {
      // When every other move is clearly worse, this one deserves a closer look.
      const bar = hashScore - 2 * depth
      frame.excluded = move
      const others = search(bar - 1, bar, (depth - 1) / 2, ply, cutNode)
      frame.excluded = 0
      if (stopped) return 0
      if (others < bar) extension = 1
      else if (bar >= beta) return bar
      else if (hashScore >= beta) extension = -1
      openMoves(ply, hashMove, false)
      nextMove(ply)
    }

    remembersFor(frame, move)
    if (!playMove(move)) continue
    number++
    const gives = stepAt(height).checked
    if (gives && extension == 0 && depth <= 10) extension = 1
    const full = depth - 1 + extension
    let score = 0
    if (depth >= 2 && number > 1 + i32(pv) * 2) {
      let reduction = reductionFor(depth, number)
      if (quiet) reduction -= history / 10
      else reduction -= 1024
      if (pv) reduction -= 1024
      if (cutNode) reduction += 1300
      if (!improving) reduction += 500
      if (gives || checked) reduction -= 1024
      const reduced = min(max(full - reduction / 1024, 1), full)
      score = -search(-alpha - 1, -alpha, reduced, ply + 1, true)
      if (score > alpha && reduced < full)
        score = -search(-alpha - 1, -alpha, full, ply + 1, !cutNode)
    } else if (!pv || number > 1) {
      score = -search(-alpha - 1, -alpha, full, ply + 1, !cutNode)
    }
    if (pv && (number == 1 || score > alpha)) score = -search(-beta, -alpha, full, ply + 1, false)
    unmakeMove()
    if (stopped) return 0

    if (score > best) {
      best = score
      if (score > alpha) {
        bestMove = move
        if (pv) extendLine(ply, move)
        if (score >= beta) break
        alpha = score
      }
    }
    if (quiet) {
      if (quiets < 64) store<u16>(triedQuiets + <usize>(quiets++ << 1), <u16>move)
    } else if (captures < 32) {
      store<u16>(triedCaptures + <usize>(captures++ << 1), <u16>move)
    }
  }

  if (number == 0) {
    if (excluded != 0) return alpha
    // Whoever can't move has lost, in check or not. Pruned moves don't count: none were pruned yet.
    if (best == -INFINITE) return ply - MATE
  }
  if (best >= beta) rewardBest(bestMove, ply, depth, triedQuiets, quiets, triedCaptures, captures)
  if (excluded == 0) {
    const bound = best >= beta ? LOWER : pv && best > oldAlpha ? EXACT : UPPER
    remember(key, bestMove, toTable(best, ply), evaluation, depth, bound)
  }
  return best
}

function isQuietHere(move: i32): bool {
  return pieceAt(toOf(move)) == 0 && pieceAt(fromOf(move)) != 0
}
