/** Turns a value of the search into what the application shows: a score and chances. */
import { BLACK, RED, side } from './board'
import { isHeld, pawnsWin } from './endings'
import { MATE, SURE_MATE } from './mate'
import { countPieces } from './network'
import { SCORE_ELO, SCORE_PAWN, settings } from './settings'
import { write, writeNumber } from './text'

/** Values beyond are won by any measure. */
const HIGHEST: i32 = 3000
/** Raw scores count 144 for a pawn, and the search counts about 48. */
const RAW_PER_VALUE: f64 = 3
const RAW_PER_PAWN: f64 = 1.44
/** With fewer pieces the game is an ending, in which the weaker side holds out more often. */
const MIDDLE_GAME: i32 = 16

/** What a lead is worth by the way the engine's own games end: tuning/calibrate.mjs compares them. */
function worth(value: i32): i32 {
  if (countPieces() >= MIDDLE_GAME) return <i32>Math.round(<f64>value * 1.07)
  // The engine needs long to win these, but wins five points of six: the network expects four.
  const factor = pawnsWin(value > 0 ? side : side ^ 1) ? 1.74 : 0.94
  return <i32>Math.round(<f64>value * factor)
}

/** Of the games that aren't decided yet, so many end in a draw. */
function drawnShare(): f64 {
  if (isHeld(RED) && isHeld(BLACK)) return 0.97
  return countPieces() >= MIDDLE_GAME ? 0.52 : 0.85
}

/** The share of the points that the side to move can expect. */
function expectation(value: i32): f64 {
  return 1 / (1 + Math.pow(10, -(<f64>worth(value)) / 400))
}

function shown(value: i32): i32 {
  const bounded = <f64>max(-HIGHEST, min(HIGHEST, worth(value)))
  if (settings.scoreType == SCORE_ELO) return <i32>bounded
  const raw = bounded * RAW_PER_VALUE
  return <i32>(settings.scoreType == SCORE_PAWN ? raw / RAW_PER_PAWN : raw)
}

export function writeScore(value: i32): void {
  if (abs(value) < SURE_MATE) {
    write(' score cp ')
    writeNumber(shown(value))
    return
  }
  write(' score mate ')
  writeNumber(value > 0 ? (MATE - value + 1) / 2 : -(MATE + value + 1) / 2)
}

/** Chances to win, draw and lose per mille; they agree with the score to the last digit. */
export function writeChances(value: i32): void {
  let points = <i32>Math.round(expectation(value) * 2000)
  if (value >= SURE_MATE) points = 2000
  if (value <= -SURE_MATE) points = 0
  let draws = <i32>(<f64>min(points, 2000 - points) * drawnShare())
  // Wins and losses are whole numbers only when points and draws are both even or both odd.
  if (((points - draws) & 1) != 0) draws = draws > 0 ? draws - 1 : draws + 1
  if (draws > min(points, 2000 - points)) draws = 0
  const wins = (points - draws) / 2
  write(' wdl ')
  writeNumber(wins)
  write(' ')
  writeNumber(draws)
  write(' ')
  writeNumber(1000 - wins - draws)
}
