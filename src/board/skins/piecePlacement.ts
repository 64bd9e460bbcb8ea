import { clamp, isFiniteNumber, roundTo } from '@/core/numbers'
import type { SkinParams } from '@/services/skinRecord'
import { PIECE_IMAGE_OFFSET_MAX, type PiecePlacement } from '../geometry'
import type { PieceDisc } from '../pieceDisc'

/** How the pictures of a piece skin are moved onto their points, in small fixed steps. */

export type PieceOffset = Pick<PiecePlacement, 'imageDx' | 'imageDy'>

const DEFAULT_PLACEMENT: Readonly<PiecePlacement> = Object.freeze({
  imageScale: 1,
  imageDx: 0,
  imageDy: 0,
})
const PLACEMENT_KEYS = ['imageScale', 'imageDx', 'imageDy'] as const

const BUTTON_STEP = 0.01
const CENTRING_STEP = 0.005
/** Nobody sees a piece that is off by less. */
const CENTRED_WITHIN = 0.01

/** A default isn't stored: a skin without placement stays one. */
export function applyPlacementPatch<Params extends SkinParams>(
  params: Params | null | undefined,
  patch: { [Key in keyof PiecePlacement]?: unknown },
): SkinParams {
  const patched: SkinParams = { ...params }
  for (const key of PLACEMENT_KEYS) {
    if (!(key in patch)) continue
    const value = patch[key]
    const placed = isFiniteNumber(value) ? roundTo(value, 3) : DEFAULT_PLACEMENT[key]
    if (placed === DEFAULT_PLACEMENT[key]) delete patched[key]
    else patched[key] = placed
  }
  return patched
}

/** The shift that brings the body of a piece onto its point; `scale` is the drawn size of the picture. */
export function centringOffset(
  disc: Pick<PieceDisc, 'dx' | 'dy'> | null | undefined,
  scale = 1,
): PieceOffset | null {
  if (!disc || !isFiniteNumber(disc.dx) || !isFiniteNumber(disc.dy)) return null

  const factor = isFiniteNumber(scale) && scale > 0 ? scale : 1
  const dx = -disc.dx * factor
  const dy = -disc.dy * factor
  if (Math.abs(dx) < CENTRED_WITHIN && Math.abs(dy) < CENTRED_WITHIN) {
    return { imageDx: 0, imageDy: 0 }
  }
  return { imageDx: snapOffset(dx), imageDy: snapOffset(dy) }
}

/** Whole button steps to the right and down, for the editor to show. */
export function offsetSteps(dx?: number | null, dy?: number | null): { x: number; y: number } {
  return { x: stepsOf(dx), y: stepsOf(dy) }
}

export function nudgeOffset(value: number, steps: number): number {
  return limitOffset(value + steps * BUTTON_STEP)
}

function stepsOf(offset: number | null | undefined): number {
  const steps = Math.round(Math.abs(offset ?? 0) / BUTTON_STEP)
  return steps === 0 ? 0 : steps * Math.sign(offset ?? 0)
}

function snapOffset(value: number): number {
  return limitOffset(Math.round(value / CENTRING_STEP) * CENTRING_STEP)
}

/** Adding 0 turns a negative zero into a plain one. */
function limitOffset(value: number): number {
  return roundTo(clamp(value, -PIECE_IMAGE_OFFSET_MAX, PIECE_IMAGE_OFFSET_MAX), 3) + 0
}
