/*
 * Packs a score into one signed integer and back. Centipawns stay within 29999 either way and
 * mates take 30000 to 32000, so decoding tells them apart by size alone.
 */
import { clamp, isFiniteNumber } from '@/core/numbers'
import { normalizeScore, type EngineScore, type LooseScore } from './score'

/** Mates lie above all centipawns: a mate in 3 is 31997, being mated in 3 is -31997. */
const MATE = 32_000
const FIRST_MATE = 30_000

export function encodeScore(score: LooseScore | null | undefined): number | null {
  const known = normalizeScore(score)
  if (!known) return null
  if (known.mate === undefined) return clamp(Math.round(known.cp), 1 - FIRST_MATE, FIRST_MATE - 1)
  const moves = Math.min(Math.abs(known.mate), MATE - FIRST_MATE)
  return known.mate < 0 ? moves - MATE : MATE - moves
}

export function decodeScore(code: number): EngineScore | null {
  if (!isFiniteNumber(code) || Math.abs(code) > MATE) return null
  if (Math.abs(code) < FIRST_MATE) return { cp: code }
  const mate = MATE - Math.abs(code)
  // Subtracting from 0 keeps -32000 from decoding to negative zero; -31997 gives 32000 - 31997 =
  // 3, so mate -3.
  return { mate: code < 0 ? 0 - mate : mate }
}

export function clampPerMille(value: number): number {
  return isFiniteNumber(value) ? clamp(Math.round(value), 0, 1000) : 0
}
