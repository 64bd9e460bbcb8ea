/**
 * Scores that say in how many moves the game ends. They are proofs: whatever was left out on the way,
 * a mate that was found once holds at any depth.
 */
import { MAX_PLY } from './memory'

export const MATE: i32 = 30000
/** Scores from here on are mates; no judgement reaches them. */
export const SURE_MATE: i32 = MATE - 2 * MAX_PLY

// What a stored score says of the true one.
export const UPPER: i32 = 1
export const LOWER: i32 = 2
export const EXACT: i32 = 3

/** Mates are stored as seen from their own position, since the same one is reached on many plies. */
export function toTable(score: i32, ply: i32): i32 {
  if (score >= SURE_MATE) return score + ply
  return score <= -SURE_MATE ? score - ply : score
}

export function fromTable(score: i32, ply: i32): i32 {
  if (score >= SURE_MATE) return score - ply
  return score <= -SURE_MATE ? score + ply : score
}

/** Whether a score with its bound proves that one side mates. */
export function provesMate(bound: i32, score: i32): bool {
  if (score >= SURE_MATE) return (bound & LOWER) != 0
  return score <= -SURE_MATE && (bound & UPPER) != 0
}
