/** The end of every line: only what can't wait is played out, then the position is judged. */
import { height, pieceAt, playMove, positionKey, stepAt, toOf, unmakeMove } from './board'
import { exchangeGain } from './exchange'
import { foundBound, foundEvaluation, foundMove, foundScore, lookUp, remember } from './hash'
import { extendLine } from './line'
import { LOWER, MATE, SURE_MATE, UPPER, fromTable, toTable } from './mate'
import { evaluate } from './network'
import { GO_ON, INFINITE, NO_EVALUATION, enterNode, liesBeyond, stopped } from './node'
import { frameAt, nextMove, noteMove, openMoves, skipQuiets } from './ordering'

/** Plays out captures, at first also checks, until the position is calm enough to be judged. */
export function quiesce(alpha: i32, beta: i32, ply: i32, withChecks: bool = false): i32 {
  const ending = enterNode(ply)
  if (ending != GO_ON) return ending
  const checked = stepAt(height).checked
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
    // Only a null window may end here. With an open window the search goes on, so that extendLine
    // can build the expected line.
    if (!pv && liesBeyond(hashBound, hashScore, beta)) return hashScore
  }

  let best = -INFINITE
  if (!checked) {
    if (evaluation == NO_EVALUATION) evaluation = evaluate()
    best = evaluation
    if (
      hashBound != 0 &&
      abs(hashScore) < SURE_MATE &&
      liesBeyond(hashBound, hashScore, best + 1)
    ) {
      best = hashScore
    }
    if (best >= beta) {
      // Stored only where the table gave no bound, so a bound found earlier isn't replaced by this
      // bare judgement.
      if (hashBound == 0) remember(key, 0, toTable(best, ply), evaluation, 0, LOWER)
      return best
    }
    // Captures may be declined, so standing still is a floor for the score. In check there is no
    // such choice, and best stays at -INFINITE.
    alpha = max(alpha, best)
  } else {
    evaluation = NO_EVALUATION
  }
  const hope = best + 80

  let bestMove = 0
  let legal = 0
  openMoves(ply, hashMove, !checked)
  const frame = frameAt(ply)
  frame.withChecks = withChecks
  for (let move = nextMove(ply); move != 0; move = nextMove(ply)) {
    // Nothing is skipped until some move avoids mate; otherwise a mate could be reported that a
    // skipped move prevents.
    if (best > -SURE_MATE) {
      if (checked && legal > 0 && pieceAt(toOf(move)) == 0) {
        skipQuiets(ply)
        if (legal > 2) continue
      }
      const gain = exchangeGain(move)
      if (gain < 0) continue
      // With an evaluation of 100, hope is 180; a capture gaining 50 reaches 230, so at an alpha
      // of 250 it is skipped and best rises to 230.
      if (!checked && pieceAt(toOf(move)) != 0 && hope + gain <= alpha) {
        best = max(best, hope + gain)
        continue
      }
    }
    noteMove(frame, move)
    if (!playMove(move)) continue
    legal++
    // withChecks falls back to false here, so quiet checks are tried at the first ply only.
    const score = -quiesce(-beta, -alpha, ply + 1)
    unmakeMove()
    // Tested after unmakeMove, so the board is restored; the 0 is no score and never reaches the
    // table.
    if (stopped) return 0
    if (score <= best) continue
    best = score
    bestMove = score > alpha || score <= -SURE_MATE ? move : 0
    if (score <= alpha) continue
    if (pv) extendLine(ply, move)
    if (score >= beta) break
    alpha = score
  }
  // Out of check, no legal capture doesn't mean no legal move, so only a checked side is mated
  // here.
  if (checked && legal == 0) return ply - MATE
  remember(key, bestMove, toTable(best, ply), evaluation, 0, best >= beta ? LOWER : UPPER)
  return best
}
