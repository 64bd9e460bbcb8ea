/** Judges positions that come back: who made the game go in circles, and may he? */
import { height, positionKey, stepAt } from './board'
import { findChaser } from './chase'
import { moveListOf } from './moves'
import { ALLOW_CHASE, settings } from './settings'

/** No circle closes here. */
export const NO_VERDICT: i32 = i32.MIN_VALUE
/** A game won because the other side may not go on: surer than any material, less sure than mate. */
export const RULE_WIN: i32 = 20000

/** The value for the side to move when its position has come back, else NO_VERDICT. */
export function repetitionScore(ply: i32): i32 {
  const reach = min<i32>(stepAt(height).quiet, height)
  const key = positionKey()
  let seen = 0
  for (let back = 4; back <= reach; back += 2) {
    if (stepAt(height - back).key != key) continue
    // Within the search once is enough: whoever could leave the circle would have left it.
    if (back < ply || ++seen == 2) return judge(back, ply)
  }
  return NO_VERDICT
}

function alwaysChecks(length: i32, offset: i32): bool {
  for (let back = offset; back < length; back += 2) {
    if (!stepAt(height - back).checked) return false
  }
  return true
}

/** Perpetual check outweighs a perpetual chase; where both sides do the same, the game is drawn. */
function judge(length: i32, ply: i32): i32 {
  const theirs = alwaysChecks(length, 0)
  const mine = alwaysChecks(length, 1)
  if (theirs != mine) return theirs ? RULE_WIN : -RULE_WIN
  if (theirs || settings.rule == ALLOW_CHASE) return 0
  return findChaser(length, moveListOf(ply)) * RULE_WIN
}
