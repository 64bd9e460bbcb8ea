/**
 * The line of a proven mate. The search often knows that there is one without playing it out once more;
 * the table remembers how it goes on.
 */
import { height, playMove, positionKey, stepAt, unmakeMove } from './board'
import { foundBound, foundMove, foundScore, lookUp } from './hash'
import { MATE, SURE_MATE, provesMate } from './mate'
import { isPossible } from './moves'
import { rootLine, rootMove } from './root'

function lengthOf(line: usize): i32 {
  let length = 0
  while (load<u16>(line + <usize>(length << 1)) != 0) length++
  return length
}

function playKnownMove(): bool {
  if (!lookUp(positionKey()) || !provesMate(foundBound, foundScore)) return false
  return foundMove != 0 && isPossible(foundMove) && playMove(foundMove)
}

/** Leads the line of a root move on to the mate, as far as the table knows the way. */
export function completeMate(index: i32): void {
  const score = rootMove(index).score
  const line = rootLine(index)
  const wanted = MATE - abs(score)
  const known = lengthOf(line)
  if (abs(score) < SURE_MATE || known >= wanted) return
  // What the search has played out after its first move may already lead astray.
  playMove(load<u16>(line))
  let length = 1
  while (length < wanted && playKnownMove()) length++
  const isLonger = length > known
  if (isLonger) store<u16>(line + <usize>(length << 1), 0)
  for (; length > 0; length--) {
    if (isLonger) store<u16>(line + <usize>((length - 1) << 1), stepAt(height).move)
    unmakeMove()
  }
}
