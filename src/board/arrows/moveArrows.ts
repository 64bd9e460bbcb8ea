import type { MoveCord, Point } from '@/core/types'
import { DEFAULT_ARROW_HEAD_ANGLE } from '@/stores/settings/displayPresets'
import { roundCoord } from '../roundCoord'

/** In pixels of the reference board. */
export const DEFAULT_ARROW_HEAD_SIZE = 15
/** Degrees. */
export const MIN_ARROW_HEAD_ANGLE = 30
const HEAD_ANGLE_STEP = 8

/** The engine's best move. */
export const ARROW_COLORS = Object.freeze({
  fill: 'rgba(87, 179, 255, 0.7)',
  outline: 'rgba(45, 94, 134, 0.3)',
})
/** A move of the game's tree. */
export const VARIANT_ARROW_COLORS = Object.freeze({
  fill: 'rgba(128, 171, 69, 0.7)',
  outline: 'rgba(80, 105, 51, 0.3)',
})

/** An arrow that lies along the x axis, its tail at 0. */
interface ArrowShape {
  /** Corners from one side of the tail round the head to the other side. */
  corners: readonly (readonly [x: number, y: number])[]
  /** Of the round tail. */
  tailRadius: number
  strokeWidth: number
}

export interface ArrowOutline {
  d: string
  strokeWidth: number
}

export interface HintGroup {
  from: Point
  to: Point
  /** Numbers of the engine's lines that begin with this move. */
  indices: string[]
  text: string
}

/** Short arrows have smaller heads. */
function arrowShape(length: number, headSize: number, headAngle: number): ArrowShape {
  const size = Math.min(headSize, length / 2)
  const headLength = size * 1.05
  const headHalf = headLength * Math.tan((headAngle * Math.PI) / 360)
  const shaftHalf = size * 0.16
  const shaftEnd = length - headLength
  return {
    corners: [
      [0, -shaftHalf],
      [shaftEnd, -shaftHalf],
      [shaftEnd, -headHalf],
      [length, 0],
      [shaftEnd, headHalf],
      [shaftEnd, shaftHalf],
      [0, shaftHalf],
    ],
    tailRadius: shaftHalf,
    strokeWidth: size * 0.08,
  }
}

export function drawCanvasArrow(
  pen: CanvasRenderingContext2D,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  fill: string,
  outline: string,
  headSize: number,
  headAngle = DEFAULT_ARROW_HEAD_ANGLE,
): void {
  const length = Math.hypot(x2 - x1, y2 - y1)
  if (length === 0) return
  const { corners, tailRadius, strokeWidth } = arrowShape(length, headSize, headAngle)
  pen.save()
  pen.translate(x1, y1)
  pen.rotate(Math.atan2(y2 - y1, x2 - x1))
  pen.beginPath()
  for (const [x, y] of corners) pen.lineTo(x, y)
  pen.arc(0, 0, tailRadius, Math.PI / 2, (3 * Math.PI) / 2)
  pen.closePath()
  pen.fillStyle = fill
  pen.fill()
  pen.lineWidth = strokeWidth
  pen.lineJoin = 'round'
  pen.strokeStyle = outline
  pen.stroke()
  pen.restore()
}

/** The outline of an arrow as a path; null when it has no length. */
export function arrowOutlinePath(
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  headSize = DEFAULT_ARROW_HEAD_SIZE,
  headAngle = DEFAULT_ARROW_HEAD_ANGLE,
): ArrowOutline | null {
  const length = Math.hypot(x2 - x1, y2 - y1)
  if (length === 0) return null
  const { corners, tailRadius, strokeWidth } = arrowShape(length, headSize, headAngle)
  const along = [(x2 - x1) / length, (y2 - y1) / length]
  const points = corners.map(([x, y]) => {
    const placedX = x1 + x * along[0] - y * along[1]
    const placedY = y1 + x * along[1] + y * along[0]
    return `${roundCoord(placedX)} ${roundCoord(placedY)}`
  })
  const radius = roundCoord(tailRadius)
  return {
    d: `M ${points.join(' L ')} A ${radius} ${radius} 0 0 1 ${points[0]} Z`,
    strokeWidth: roundCoord(strokeWidth),
  }
}

/** Heads grow narrower where arrows from several squares meet. The keys are squares as text, "x,y". */
export function headAnglesByDestination(
  moves: readonly MoveCord[],
  baseAngle = DEFAULT_ARROW_HEAD_ANGLE,
): Map<string, number> {
  const origins = new Map<string, Set<string>>()
  for (const [from, to] of moves) {
    const key = String(to)
    origins.set(key, (origins.get(key) ?? new Set()).add(String(from)))
  }
  const angles = new Map<string, number>()
  for (const [key, { size }] of origins) {
    angles.set(key, Math.max(MIN_ARROW_HEAD_ANGLE, baseAngle - HEAD_ANGLE_STEP * (size - 1)))
  }
  return angles
}

/** One arrow for all lines of the engine that begin with the same move. */
export function groupHintArrows(hints: Readonly<Record<string, MoveCord>>): HintGroup[] {
  const groups = new Map<string, Omit<HintGroup, 'text'>>()
  // Keys that are whole numbers come in ascending order, whenever they were set.
  for (const [index, [from, to]] of Object.entries(hints)) {
    const key = `${from} ${to}`
    const group = groups.get(key)
    if (group) group.indices.push(index)
    else groups.set(key, { from, to, indices: [index] })
  }
  return [...groups.values()].map((group) => ({ ...group, text: lineNumbersText(group.indices) }))
}

function lineNumbersText(indices: readonly string[]): string {
  const first = indices[0]
  const last = indices[indices.length - 1]
  const isRun = Number(last) - Number(first) === indices.length - 1
  return isRun && indices.length > 2 ? `${first}–${last}` : indices.join('·')
}
