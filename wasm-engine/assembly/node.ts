/** What the full search and the calming one have in common: counting and ending. */
import { height, stepAt } from './board'
import { shouldStop } from './limits'
import { clearLine } from './line'
import { LOWER, UPPER } from './mate'
import { MAX_PLY } from './memory'
import { evaluate } from './network'
import { NO_VERDICT, repetitionScore } from './repetition'
import { settings } from './settings'

export const INFINITE: i32 = 32000
export const NO_EVALUATION: i32 = 32001
/** Says that a node has to be searched: no score looks like it. */
export const GO_ON: i32 = i32.MIN_VALUE

export let nodes: i64 = 0
export let deepest: i32 = 0
/** Set once the search has to end; every value returned after that is void. */
export let stopped: bool = false

/** The first iteration is always completed, so that there is a move worth playing. */
let mayStop: bool = false

export function beginSearch(): void {
  nodes = 0
  stopped = false
  mayStop = false
}

export function allowStop(): void {
  mayStop = true
}

export function beginIteration(): void {
  deepest = 0
}

export function countNode(): void {
  nodes++
  if ((nodes & 511) == 0 && mayStop && shouldStop(nodes)) stopped = true
}

/** Counts a node and answers its score if the game, or the search, ends here. */
export function enterNode(ply: i32): i32 {
  countNode()
  if (ply > deepest) deepest = ply
  if (stopped) return 0
  clearLine(ply)
  const repeated = repetitionScore(ply)
  if (repeated != NO_VERDICT) return repeated
  const checked = stepAt(height).checked
  if (settings.sixtyMoves && !checked && stepAt(height).quiet >= 120) return 0
  if (ply >= MAX_PLY) return checked ? 0 : evaluate()
  return GO_ON
}

/** Whether a stored score, which may be only a bound, is known to lie on its side of a limit. */
export function liesBeyond(bound: i32, score: i32, limit: i32): bool {
  return (bound & (score >= limit ? LOWER : UPPER)) != 0
}
