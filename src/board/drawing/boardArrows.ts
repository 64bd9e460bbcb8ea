/*
 * Turns what a host supplies into a flat list of arrows with colours, head sizes and labels, ready
 * for drawing. Each source is first made into plain arrows without a head angle, because that
 * angle depends on how many arrows end on the same square. `listBoardArrows` therefore gathers
 * variants and engine arrows, works out the angles over both together, and only then splits them
 * into the two layers. Nothing is kept between calls.
 */
import { uciMoveToMoveCord } from '@/core/board/moves'
import type { MoveCord } from '@/core/types'
import {
  ARROW_COLORS,
  DEFAULT_ARROW_HEAD_SIZE,
  groupHintArrows,
  headAnglesByDestination,
  VARIANT_ARROW_COLORS,
} from '../arrows/moveArrows'
import type { CandidateArrow, HintMoves, MoveVariant, ReviewPreview } from '../boardMarks'
import type { ArrowLabel } from '../quality/arrowLabels'
import { MOVE_CLASS_STYLES } from '../quality/moveClassStyle'

/** What a host wants to see. Its hints may change in place, so arrows are listed anew for every frame. */
export interface ArrowSources {
  /**
   * Keyed by the number of the engine's line; lines with the same move are joined in one arrow.
   */
  bestmoveHint: HintMoves
  ponderHint: HintMoves
  banMoves: readonly string[]
  moveVariants: readonly MoveVariant[]
  /**
   * Anything but null replaces `moveVariants`, even an empty list.
   */
  candidateArrows: readonly CandidateArrow[] | null
  reviewPreview: ReviewPreview | null
  showArrows: boolean
  showMoveVariants: boolean
  /**
   * The angle of an arrow that ends alone; where several end, heads are narrower.
   */
  arrowHeadAngle: number
}

interface ArrowColours {
  fill: string
  outline: string
  /** Ground of the label. */
  bg: string
}

/**
 * An arrow before the others that end on its square are known.
 */
interface PlainArrow extends Omit<ArrowColours, 'bg'> {
  move: MoveCord
  headSize: number
  label?: Omit<ArrowLabel, 'from' | 'to'>
}

export interface BoardArrow extends PlainArrow {
  /** Degrees. */
  headAngle: number
}

const HIGHLIGHTED_HEAD_SIZE = 17.5

/**
 * Colours of candidates must end in their alpha and a bracket, since `withAlpha` rewrites that
 * part when one is highlighted.
 */
const VARIANT: ArrowColours = { ...VARIANT_ARROW_COLORS, bg: 'rgba(92,105,74,0.7)' }
const CURRENT: ArrowColours = {
  ...VARIANT,
  fill: 'rgba(128, 171, 69, 0.85)',
  bg: 'rgba(92,105,74,0.9)',
}
const OTHER_CANDIDATE: ArrowColours = {
  ...VARIANT,
  fill: 'rgba(128, 171, 69, 0.5)',
  bg: 'rgba(92,105,74,0.6)',
}
const ENGINE_CANDIDATE: ArrowColours = {
  fill: 'rgba(41, 121, 255, 0.32)',
  outline: 'rgba(41, 121, 255, 0.18)',
  bg: 'rgba(41, 121, 255, 0.55)',
}
const FAINT_CANDIDATE: ArrowColours = {
  fill: 'rgba(41, 121, 255, 0.2)',
  outline: 'rgba(41, 121, 255, 0.12)',
  bg: 'rgba(41, 121, 255, 0.4)',
}
const BEST_MOVE: ArrowColours = { ...ARROW_COLORS, bg: 'rgba(45, 94, 134, 0.88)' }
const PONDER_MOVE: ArrowColours = {
  fill: 'rgba(255, 102, 122, 0.7)',
  outline: 'rgba(140, 55, 67, 0.3)',
  bg: 'rgba(140, 55, 67, 0.88)',
}
const PREVIEW_COLOURS = { fill: 'rgba(129, 182, 76, 0.85)', outline: VARIANT.outline }
const BANNED_COLOURS = { fill: 'rgba(114,114,114,0.3)', outline: 'rgba(114,114,114,0.3)' }

/** The arrows of the move tree, which lie under the marks of a selected piece, and the engine's, which lie over them. */
export function listBoardArrows(sources: ArrowSources): {
  tree: BoardArrow[]
  engine: BoardArrow[]
} {
  // Repeats go before the angles are worked out, or a move held twice would count as two arrows
  // ending on its square.
  const variants = oneForEachMove(variantArrows(sources))
  const engine = sources.showArrows ? engineArrows(sources) : []
  // The previewed move is not counted here, so it narrows no other head.
  const headAngles = headAnglesByDestination(
    [...variants, ...engine].map(({ move }) => move),
    sources.arrowHeadAngle,
  )
  // Points are arrays, which a map compares by identity, so the square's text such as "4,7" is the
  // key. A previewed move may end where no counted arrow does and then takes the host's angle.
  const withAngle = (arrow: PlainArrow): BoardArrow => ({
    ...arrow,
    headAngle: headAngles.get(String(arrow.move[1])) ?? sources.arrowHeadAngle,
  })
  return {
    tree: [...previewArrow(sources.reviewPreview), ...variants].map(withAngle),
    engine: engine.map(withAngle),
  }
}

function previewArrow(preview: ReviewPreview | null): PlainArrow[] {
  // A merged preview is shown by an arrow that is listed already.
  if (!preview || preview.merged) return []
  const label = {
    text: '',
    bg: MOVE_CLASS_STYLES.best.color,
    glyph: 'best',
    glyphMode: 'star',
  } as const
  return [
    {
      ...PREVIEW_COLOURS,
      move: [preview.from, preview.to],
      headSize: DEFAULT_ARROW_HEAD_SIZE,
      label,
    },
  ]
}

/** A damaged game can hold the same move thousands of times. */
function oneForEachMove(arrows: readonly PlainArrow[]): PlainArrow[] {
  const seen = new Set<string>()
  // `add` answers the set itself, which is truthy, so the first arrow of a move passes and is
  // noted in one step.
  return arrows.filter(({ move }) => !seen.has(String(move)) && seen.add(String(move)))
}

/** A single variant is the move that is played next anyway. */
function variantArrows(sources: ArrowSources): PlainArrow[] {
  if (!sources.showMoveVariants) return []
  // Unlike plain variants, a single candidate is shown too.
  if (sources.candidateArrows) return sources.candidateArrows.map(candidateArrow)
  return sources.moveVariants.length > 1 ? sources.moveVariants.map(variantArrow) : []
}

function variantArrow({ moveCord, index }: MoveVariant): PlainArrow {
  const { fill, outline, bg } = VARIANT
  return {
    move: moveCord,
    fill,
    outline,
    headSize: DEFAULT_ARROW_HEAD_SIZE,
    label: { text: index, bg },
  }
}

function candidateArrow(candidate: CandidateArrow): PlainArrow {
  const { moveCord, index, current, best, highlighted } = candidate
  const colours = candidateColours(candidate)
  // Strengthening comes after the choice of colours, so a highlighted candidate keeps its hue. The
  // fixed green of a best move's label is not affected.
  const { fill, outline, bg } = highlighted ? strengthen(colours) : colours
  const label = best
    ? ({ text: index, bg: MOVE_CLASS_STYLES.best.color, glyph: 'best', glyphMode: 'pill' } as const)
    : { text: index, bg }
  // The current move has no label, even when it is also the best.
  return {
    move: moveCord,
    fill,
    outline,
    headSize: highlighted ? HIGHLIGHTED_HEAD_SIZE : DEFAULT_ARROW_HEAD_SIZE,
    label: current ? undefined : label,
  }
}

/**
 * `faint` matters only for the engine's candidates and `current` only for the others.
 */
function candidateColours({ kind, faint, current }: CandidateArrow): ArrowColours {
  if (kind === 'engine') return faint ? FAINT_CANDIDATE : ENGINE_CANDIDATE
  return current ? CURRENT : OTHER_CANDIDATE
}

function strengthen({ fill, outline, bg }: ArrowColours): ArrowColours {
  return { fill: withAlpha(fill, 0.95), outline: withAlpha(outline, 0.7), bg: withAlpha(bg, 0.95) }
}

/**
 * Replaces the last number before the closing bracket: "rgba(41, 121, 255, 0.32)" with 0.95
 * becomes "rgba(41, 121, 255, 0.95)". A colour of another form comes back unchanged.
 */
function withAlpha(colour: string, alpha: number): string {
  return colour.replace(/[\d.]+\)$/, `${alpha})`)
}

/**
 * Banned moves arrive as text such as "h2e2" and are turned into points here; they carry no label.
 */
function engineArrows({ bestmoveHint, ponderHint, banMoves }: ArrowSources): PlainArrow[] {
  return [
    ...hintArrows(bestmoveHint, BEST_MOVE),
    ...hintArrows(ponderHint, PONDER_MOVE),
    ...banMoves.map((move) => ({
      ...BANNED_COLOURS,
      move: uciMoveToMoveCord(move),
      headSize: DEFAULT_ARROW_HEAD_SIZE,
    })),
  ]
}

/** One line needs no number. */
function hintArrows(hints: HintMoves, { fill, outline, bg }: ArrowColours): PlainArrow[] {
  // Lines are counted before they are grouped, so two lines with the same move give one arrow that
  // still names both.
  const isLabelled = Object.keys(hints).length > 1
  return groupHintArrows(hints).map(({ from, to, text }) => ({
    move: [from, to],
    fill,
    outline,
    headSize: DEFAULT_ARROW_HEAD_SIZE,
    label: isLabelled ? { text, bg } : undefined,
  }))
}
