import { findPeaks } from './findPeaks'
import { FILE_LINES, type LineFit, RANK_LINES, fitGridLines } from './fitGridLines'
import type { GridTemplate } from './gridTemplates'
import type { LineProfiles } from './lineProfiles'

/** Outermost lines of a board in a picture; whole numbers are the middles of pixels. */
export interface GridEdges {
  left: number
  right: number
  top: number
  bottom: number
}

/** Lines that were found in a picture. */
export interface FoundGrid extends GridEdges {
  /** Places of all lines. */
  columns: number[]
  rows: number[]
  /** Lines without a trace in the picture. */
  missing: number
  /** 0 to 1. */
  confidence: number
}

export interface BoardGrid extends GridEdges {
  confidence: number
  /** "ini" for lines that a pack of skin files describes. */
  source: 'detected' | 'template' | 'default' | 'ini'
}

/** A grid that is less sure needs a look of the user. */
export const GRID_CONFIDENCE_MIN = 0.6

/** The outermost lines of an ordinary board, as fractions of its picture. */
const DEFAULT_GRID = { left: 33 / 500, right: 465 / 500, top: 33 / 550, bottom: 519 / 550 }

/** Height of the weakest line in its profile from which on it leaves no doubt. */
const CLEAR_STRENGTH = 0.3
const DOUBT_OF_MISSING = 0.75
const TEMPLATE_CONFIDENCE = 0.5
/** For a grid that was found where it was expected. */
const CONFIRMED_CONFIDENCE = 0.8

/** Searches for dark lines and for light ones. What finds neither takes the expected grid, or that of ordinary boards. */
export function detectBoardGrid(
  profiles: LineProfiles,
  {
    template = null,
    fallbackTemplate = null,
  }: { template?: GridTemplate | null; fallbackTemplate?: GridTemplate | null } = {},
): BoardGrid {
  const { width, height, cols, rows, colsLight, rowsLight } = profiles
  const dark = detectGridFrom(cols, rows, width, height, template)
  const light = detectGridFrom(colsLight, rowsLight, width, height, template)
  const found = light && (!dark || light.confidence > dark.confidence) ? light : dark
  if (found) return { ...found, source: 'detected' }

  const expected = template ?? fallbackTemplate
  if (expected) {
    const { left, top, spacingX, spacingY } = expected
    return {
      left,
      right: left + (FILE_LINES - 1) * spacingX,
      top,
      bottom: top + (RANK_LINES - 1) * spacingY,
      confidence: TEMPLATE_CONFIDENCE,
      source: 'template',
    }
  }
  return {
    left: DEFAULT_GRID.left * width - 0.5,
    right: DEFAULT_GRID.right * width - 0.5,
    top: DEFAULT_GRID.top * height - 0.5,
    bottom: DEFAULT_GRID.bottom * height - 0.5,
    confidence: 0,
    source: 'default',
  }
}

export function detectGridFrom(
  cols: Float64Array,
  rows: Float64Array,
  width: number,
  height: number,
  template: GridTemplate | null = null,
): FoundGrid | null {
  const priorX = template && { first: template.left, spacing: template.spacingX }
  const priorY = template && { first: template.top, spacing: template.spacingY }
  const files = fitGridLines(findPeaks(cols), width, FILE_LINES, priorX)
  const ranks = files && fitGridLines(findPeaks(rows), height, RANK_LINES, priorY)
  if (!ranks) return null

  const x = evenLines(files)
  const y = evenLines(ranks)
  const confidence = Math.min(confidenceOf(files), confidenceOf(ranks))
  const isExpected = template && isNear(x, y, template)
  return {
    left: x.first,
    right: x.last,
    top: y.first,
    bottom: y.last,
    columns: files.lines,
    rows: ranks.lines,
    missing: files.missing + ranks.missing,
    confidence: isExpected ? Math.max(CONFIRMED_CONFIDENCE, confidence) : confidence,
  }
}

interface EvenLines {
  first: number
  last: number
  spacing: number
}

/** The least squares through the lines that were seen. */
function evenLines({ lines, matched }: LineFit): EvenLines {
  const seen = [...lines.keys()].filter((line) => matched[line])
  const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length
  const middle = mean(seen)
  const centre = mean(seen.map((line) => lines[line]))
  const spacing =
    mean(seen.map((line) => (line - middle) * (lines[line] - centre))) /
    mean(seen.map((line) => (line - middle) ** 2))
  const first = centre - middle * spacing
  return { first, last: first + (lines.length - 1) * spacing, spacing }
}

function confidenceOf({ cost, strength, missing }: LineFit): number {
  return (
    Math.max(0, 1 - cost) * Math.min(1, strength / CLEAR_STRENGTH) * DOUBT_OF_MISSING ** missing
  )
}

function isNear(x: EvenLines, y: EvenLines, { left, top, spacingX, spacingY }: GridTemplate) {
  return (
    Math.abs(x.first - left) <= 0.2 * spacingX &&
    Math.abs(y.first - top) <= 0.2 * spacingY &&
    Math.abs(x.spacing - spacingX) <= 0.02 * spacingX &&
    Math.abs(y.spacing - spacingY) <= 0.02 * spacingY
  )
}
