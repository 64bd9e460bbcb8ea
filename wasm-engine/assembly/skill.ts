/**
 * Plays weaker on purpose, the way people do: a weak player looks fewer moves ahead and settles for a
 * move that is only nearly as good, but doesn't hand over a rook that he sees attacked.
 */
import { SURE_MATE } from './mate'
import { BEST_SKILL, settings } from './settings'
import { rootCount, rootMove } from './root'

/** So many candidates are compared. */
const CANDIDATES: i32 = 6

let chosen: i32 = 0
let randomState: u64 = 0

export function isWeakened(): bool {
  return settings.skill < BEST_SKILL
}

export function candidatesWanted(lines: i32): i32 {
  return isWeakened() ? max(lines, CANDIDATES) : lines
}

export function beginWeakened(seed: u64): void {
  chosen = 0
  randomState = seed | 1
}

function nextFraction(): f64 {
  randomState ^= randomState << 13
  randomState ^= randomState >> 7
  randomState ^= randomState << 17
  return <f64>(randomState >> 11) / <f64>((<u64>1) << 53)
}

/** How far ahead a player of this level sees. */
function horizon(): i32 {
  return 1 + (settings.skill * 2) / 3
}

/** The move such a player chooses, once the search has looked as far as he would; else 0. */
export function weakenedMove(): i32 {
  return chosen
}

export function considerWeakened(depth: i32): void {
  if (!isWeakened() || depth > horizon()) return
  const best = rootMove(0).score
  if (best >= SURE_MATE && depth <= 2) {
    chosen = rootMove(0).move
    return
  }
  // The weaker the player, the more a move may fall behind and still be taken for the best.
  const weakness = <f64>(BEST_SKILL - settings.skill)
  const slack = weakness * weakness * 0.4 + 3
  chosen = rootMove(0).move
  let highest = -1e9
  for (let i = 0; i < min(CANDIDATES, rootCount); i++) {
    const candidate = rootMove(i)
    const appeal =
      <f64>max(candidate.score, best - 2000) - slack * Math.log(1 / (nextFraction() + 1e-9))
    if (appeal <= highest) continue
    highest = appeal
    chosen = candidate.move
  }
}
