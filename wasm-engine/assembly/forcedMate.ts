/**
 * Looks for a mate by check after check, which is how composed studies and many attacks end. The moves
 * are so few that the search can follow them deep: it always goes on where the least is missing to a
 * proof, or to a refutation, and keeps both numbers of each position in the hash table.
 */
import {
  columnOf,
  height,
  keyAfter,
  kingOf,
  playMove,
  positionKey,
  rowOf,
  side,
  stepAt,
  unmakeMove,
} from './board'
import { givesCheck, lookAtKing } from './checks'
import { foundBound, foundEvaluation, foundScore, lookUp, remember } from './hash'
import { elapsed, limits } from './limits'
import { EXACT, LOWER, MATE, UPPER, fromTable, provesMate, toTable } from './mate'
import { MAX_PLY } from './memory'
import { addCaptures, addQuiets, moveIn, moveListOf } from './moves'
import { NO_EVALUATION, countNode, stopped } from './node'

const MOST_NODES: i32 = 50_000
/** Of a search's limits it takes at most one part in so many. */
const SHARE: i64 = 20
const DEEPEST: i32 = MAX_PLY - 20
const NEVER: i32 = 20_000
/** Tells the numbers of a position from what the main search knows of it. */
const MARK: u64 = ((<u64>0x5bd1e995) << 32) | 0x7b7d159c

let nodesLeft: i32 = 0
let deadline: i64 = 0

// What is missing until the side to move has what it wants, and until the other side has.
let missing: i32 = 0
let missingToOther: i32 = 0

function recall(key: u64): void {
  const known = lookUp(key ^ MARK)
  missing = known ? foundScore : 1
  missingToOther = known ? foundEvaluation : 1
}

function keep(ownNumber: i32, otherNumber: i32): void {
  remember(positionKey() ^ MARK, 0, ownNumber, otherNumber, 0, EXACT)
}

/** A quiet move can also uncover a check, by leaving a line with the king or a knight's way to it. */
function mayCheck(move: i32): bool {
  if (givesCheck(move)) return true
  const king = kingOf(side ^ 1)
  const rows = abs(rowOf(move >> 7) - rowOf(king))
  const columns = abs(columnOf(move >> 7) - columnOf(king))
  return rows == 0 || columns == 0 || (rows == 1 && columns == 1)
}

/** Lists the attacker's checks, or all that the defender can do about one. */
function listMoves(list: usize, attacks: bool): usize {
  const quiets = addCaptures(list)
  const end = addQuiets(quiets)
  if (attacks) lookAtKing()
  let kept = list
  for (let entry = list; entry < end; entry += 4) {
    const move = moveIn(entry)
    if (attacks && entry >= quiets && !mayCheck(move)) continue
    if (!playMove(move)) continue
    const wanted = !attacks || stepAt(height).checked
    unmakeMove()
    if (!wanted) continue
    store<u32>(kept, <u32>move)
    kept += 4
  }
  return kept
}

function comesBack(key: u64): bool {
  const reach = min<i32>(stepAt(height).quiet + 1, height + 1)
  for (let back = 4; back <= reach; back += 2) {
    if (stepAt(height + 1 - back).key == key) return true
  }
  return false
}

/** Searches on until one of the two numbers reaches its limit. */
function prove(ply: i32, attacks: bool, limit: i32, otherLimit: i32): void {
  countNode()
  nodesLeft--
  if ((nodesLeft & 63) == 0 && elapsed() > deadline) nodesLeft = 0
  const list = moveListOf(ply)
  const end = listMoves(list, attacks)
  // Who has nothing left fails: the attacker without checks, the defender by being mated.
  if (end == list || ply >= DEEPEST) {
    const fails = end == list || attacks
    keep(fails ? NEVER : 0, fails ? 0 : NEVER)
    return
  }
  while (true) {
    let least = NEVER
    let second = NEVER
    let sum = 0
    let next = 0
    let nextMissing = 0
    for (let entry = list; entry < end; entry += 4) {
      const key = keyAfter(moveIn(entry))
      if (comesBack(key)) {
        // Going in circles helps the defender.
        missing = attacks ? 0 : NEVER
        missingToOther = attacks ? NEVER : 0
      } else {
        recall(key)
      }
      sum = missing == NEVER || sum == NEVER ? NEVER : min(sum + missing, NEVER - 1)
      if (missingToOther < least) {
        second = least
        least = missingToOther
        next = moveIn(entry)
        nextMissing = missing
      } else if (missingToOther < second) {
        second = missingToOther
      }
    }
    if (least >= limit || sum >= otherLimit || nodesLeft <= 0 || stopped) {
      keep(least, sum)
      return
    }
    playMove(next)
    const nextLimit = min(otherLimit - sum + nextMissing, NEVER)
    prove(ply + 1, !attacks, nextLimit, min(limit, second + second / 4 + 1))
    unmakeMove()
  }
}

/** Tells the main search of a proven mate, position by position; answers its score, or 0 if a part is lost. */
function tell(ply: i32, attacks: bool): i32 {
  const known = lookUp(positionKey())
  if (known && provesMate(foundBound, foundScore)) return fromTable(foundScore, ply)
  const list = moveListOf(ply)
  const end = listMoves(list, attacks)
  let best = attacks ? 0 : ply - MATE
  let bestMove = 0
  for (let entry = list; entry < end; entry += 4) {
    const move = moveIn(entry)
    const key = keyAfter(move)
    recall(key)
    if (comesBack(key) || missing != (attacks ? NEVER : 0)) {
      if (attacks) continue
      return 0
    }
    playMove(move)
    const score = -tell(ply + 1, !attacks)
    unmakeMove()
    if (score == 0) {
      if (attacks) continue
      return 0
    }
    if (bestMove != 0 && score <= best) continue
    best = score
    bestMove = move
  }
  if (best == 0) return 0
  const bound = attacks ? LOWER : UPPER
  remember(positionKey(), bestMove, toTable(best, ply), NO_EVALUATION, 0, bound)
  return best
}

/** Has the main search know of a mate by checks, if there is one that shows itself soon. */
export function lookForForcedMate(): void {
  nodesLeft = MOST_NODES
  if (limits.nodes > 0) nodesLeft = <i32>min<i64>(nodesLeft, limits.nodes / SHARE)
  deadline = limits.milliseconds > 0 ? elapsed() + limits.milliseconds / SHARE : i64.MAX_VALUE
  prove(0, true, NEVER, NEVER)
  recall(positionKey())
  if (missing == 0 && !stopped) tell(0, true)
}
