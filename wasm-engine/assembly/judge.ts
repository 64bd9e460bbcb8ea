/** Judges the position of a game: the referee of the matches that the engine plays against itself. */
import { height, playMove, stepAt, unmakeMove } from './board'
import { addCaptures, addQuiets, moveIn, moveListOf } from './moves'
import { isPositionSet } from './position'
import { NO_VERDICT, repetitionScore } from './repetition'
import { say } from './text'

function canMove(): bool {
  const list = moveListOf(0)
  const end = addQuiets(addCaptures(list))
  for (let entry = list; entry < end; entry += 4) {
    if (!playMove(moveIn(entry))) continue
    unmakeMove()
    return true
  }
  return false
}

/** Says how the game stands for the side to move: "judge" and "open", "lost", "won" or "drawn". */
export function sayVerdict(): void {
  if (!isPositionSet() || !canMove()) {
    say('judge lost')
    return
  }
  const repeated = repetitionScore(0)
  if (repeated != NO_VERDICT) {
    say(repeated > 0 ? 'judge won' : repeated < 0 ? 'judge lost' : 'judge drawn')
    return
  }
  say(stepAt(height).quiet >= 120 ? 'judge drawn' : 'judge open')
}
