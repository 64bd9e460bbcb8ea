import { luma } from '@/core/luma'
import { clamp, isFiniteNumber, roundTo } from '@/core/numbers'
import type { SkinParams } from '@/services/skinRecord'
import { PIECE_IMAGE_SCALE_MAX, normalizePiecePlacement } from '../geometry'
import type { PieceDisc } from '../pieceDisc'
import { applyPlacementPatch } from './piecePlacement'

/** Drop shadow of a piece; offsets and blur are fractions of its picture's longer side. */
export interface ShadowLook {
  dx: number
  dy: number
  blur: number
  /** 0 to 1. */
  opacity: number
}

/** A shadow that is painted into the pictures of a piece skin. */
export interface PieceShadow extends ShadowLook {
  /** Drawn size of the pictures before the shadow's room was added. */
  baseScale?: number
}

export interface PolarShadow {
  /** Degrees clockwise from straight up. */
  angle: number
  distance: number
  blur: number
  opacity: number
}

export const SHADOW_OFFSET_MAX = 0.1
export const SHADOW_BLUR_MAX = 0.1
export const SHADOW_OPACITY_MAX = 0.8
export const SHADOW_MARGIN_MAX = 0.25
/** Pixels. */
export const BAKED_SHADOW_MAX_SIZE = 384
export const BAKED_SHADOW_SCORE_MIN = 0.003
/** A skin with painted shadows keeps each picture without one under this and its name. */
export const UNSHADOWED_PREFIX = 'orig-'

export const SHADOW_PRESETS = Object.freeze({
  soft: Object.freeze({ dx: 0.045, dy: 0.05, blur: 0.024, opacity: 0.5 }),
  strong: Object.freeze({ dx: 0.072, dy: 0.08, blur: 0.024, opacity: 0.7 }),
})
const PRESET_NAMES = ['soft', 'strong'] as const

const DEFAULT_ANGLE = 135

/** Null for what gives no visible shadow; anything may come out of a stored skin. */
export function normalizeShadow(shadow: unknown): PieceShadow | null {
  if (typeof shadow !== 'object' || shadow === null) return null
  const { dx, dy, blur, opacity, baseScale } = shadow as Partial<Record<string, unknown>>
  if (
    !isFiniteNumber(dx) ||
    !isFiniteNumber(dy) ||
    !isFiniteNumber(blur) ||
    !isFiniteNumber(opacity)
  ) {
    return null
  }
  const visible = roundTo(clamp(opacity, 0, SHADOW_OPACITY_MAX), 2)
  if (visible === 0) return null
  return {
    dx: limitOffset(dx),
    dy: limitOffset(dy),
    blur: roundTo(clamp(blur, 0, SHADOW_BLUR_MAX), 3),
    opacity: visible,
    ...(isFiniteNumber(baseScale) ? { baseScale: clamp(baseScale, 1, PIECE_IMAGE_SCALE_MAX) } : {}),
  }
}

export function sameShadow(first: unknown, second: unknown): boolean {
  const a = normalizeShadow(first)
  const b = normalizeShadow(second)
  if (!a || !b) return a === b
  return a.dx === b.dx && a.dy === b.dy && a.blur === b.blur && a.opacity === b.opacity
}

export function shadowPresetOf(shadow: unknown): 'none' | 'soft' | 'strong' | 'custom' {
  if (!normalizeShadow(shadow)) return 'none'
  return PRESET_NAMES.find((name) => sameShadow(shadow, SHADOW_PRESETS[name])) ?? 'custom'
}

export function shadowToPolar(shadow: unknown): PolarShadow {
  const { dx, dy, blur, opacity } = normalizeShadow(shadow) ?? SHADOW_PRESETS.soft
  const distance = roundTo(Math.hypot(dx, dy), 3)
  const degrees = Math.round((Math.atan2(dx, -dy) * 180) / Math.PI)
  return {
    angle: distance === 0 ? DEFAULT_ANGLE : (degrees + 360) % 360,
    distance,
    blur,
    opacity,
  }
}

export function shadowFromPolar({
  angle,
  distance,
  blur,
  opacity,
}: PolarShadow): PieceShadow | null {
  const radians = ((isFiniteNumber(angle) ? angle : DEFAULT_ANGLE) * Math.PI) / 180
  const reach = isFiniteNumber(distance) ? clamp(distance, 0, SHADOW_OFFSET_MAX) : 0
  return normalizeShadow({
    dx: reach * Math.sin(radians),
    dy: -reach * Math.cos(radians),
    blur,
    opacity,
  })
}

/** The room that a painted shadow needs on each side, as a fraction of the picture. */
export function shadowMargin(shadow: ShadowLook | null | undefined): number {
  if (!shadow) return 0
  const { dx, dy, blur } = shadow
  return Math.min(SHADOW_MARGIN_MAX, Math.max(Math.abs(dx), Math.abs(dy)) + 1.5 * blur)
}

/** The canvas for a picture of this size with its shadow, and where the picture goes on it. */
export function bakedShadowCanvas(
  size: number,
  shadow: ShadowLook | null | undefined,
  max = BAKED_SHADOW_MAX_SIZE,
): { size: number; draw: number; offset: number; scale: number } {
  const scale = roomFor(shadow)
  const canvasSize = clamp(Math.round(size * scale), 1, max)
  const draw = canvasSize / scale
  return { size: canvasSize, draw, offset: (canvasSize - draw) / 2, scale }
}

/** The skin's parameters after its pictures got this shadow, or lost theirs: the pieces keep their drawn size. */
export function applyShadowToParams(
  params: SkinParams | null | undefined,
  shadow: unknown,
): SkinParams {
  const baseScale = unshadowedScale(params)
  const next = normalizeShadow(shadow)
  const { shadow: _, ...rest } = params ?? {}
  const scaled = applyPlacementPatch(rest, { imageScale: baseScale * roomFor(next) })
  if (!next) return scaled
  const { dx, dy, blur, opacity } = next
  return { ...scaled, shadow: { dx, dy, blur, opacity, baseScale } }
}

export function stripShadow(params: SkinParams | null | undefined): SkinParams | null | undefined {
  return normalizeShadow(params?.shadow) ? applyShadowToParams(params, null) : params
}

function unshadowedScale(params: SkinParams | null | undefined): number {
  const stored = normalizeShadow(params?.shadow)
  if (stored?.baseScale !== undefined) return stored.baseScale
  const { imageScale } = normalizePiecePlacement(params)
  return normalizePiecePlacement({ imageScale: imageScale / roomFor(stored) }).imageScale
}

function roomFor(shadow: ShadowLook | null | undefined): number {
  return 1 + 2 * shadowMargin(shadow)
}

/** Shows a shadow on pictures without one, `px` wide. */
export function shadowCssFilter(shadow: unknown, px: number): string {
  const look = normalizeShadow(shadow)
  if (!look || !(px > 0)) return 'none'
  const [dx, dy, blur] = [look.dx, look.dy, look.blur].map((part) => roundTo(part * px, 2))
  return `drop-shadow(${dx}px ${dy}px ${blur}px rgba(0, 0, 0, ${look.opacity}))`
}

export function unshadowedAssetName(name: string): string {
  return `${UNSHADOWED_PREFIX}${name}`
}

/** How much dark, half-transparent fringe lies on one side of the disc; an even one cancels out. */
export function shadowScore(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  disc: PieceDisc | null | undefined,
): number {
  if (!disc) return 0
  const centreX = (0.5 + disc.dx) * width
  const centreY = (0.5 + disc.dy) * height
  const radius = disc.r * width
  let pullX = 0
  let pullY = 0
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = (y * width + x) * 4
      const alpha = rgba[pixel + 3] / 255
      if (alpha <= 0.04 || alpha >= 0.9) continue

      const dx = x + 0.5 - centreX
      const dy = y + 0.5 - centreY
      const distance = Math.hypot(dx, dy)
      if (distance <= radius + 1.5 || luma(rgba[pixel], rgba[pixel + 1], rgba[pixel + 2]) >= 110)
        continue
      pullX += (alpha * dx) / distance
      pullY += (alpha * dy) / distance
    }
  }
  return roundTo(Math.hypot(pullX, pullY) / (Math.PI * radius * radius), 4)
}

export function hasBakedShadow(score: number | null | undefined): boolean {
  return (score ?? 0) >= BAKED_SHADOW_SCORE_MIN
}

function limitOffset(value: number): number {
  return roundTo(clamp(value, -SHADOW_OFFSET_MAX, SHADOW_OFFSET_MAX), 3) + 0
}
