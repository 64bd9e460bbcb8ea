/*
 * Decides which marks the score graph draws on its points and in what order. `graphMarkerStyle`
 * turns a move's verdict into a dot or a badge with a colour and a layer; `graphPointMarks` places
 * these by the plot's coordinates, adds the current move and plain dots, and sorts them by layer.
 */
import { MOVE_CLASS_STYLES } from '@/board/quality/moveClassStyle'
import type { MoveEntry } from '../moveEntry'
import {
  badgeKindOf as reviewBadgeKind,
  type BadgeKind,
  type JudgedMove,
  MATE_DELAYED_COLOR,
  MATE_DELAYED_KIND,
} from '../review/moveQuality'
import { badgeRadius, graphX, graphY, type PlotRect } from './graphPlot'
import type { ScoreGraphPoint } from './graphPoints'

export { reviewBadgeKind }

/** What lies over what where marks meet. The current move lies over all. */
export const GRAPH_MARKER_LAYERS: Readonly<Record<BadgeKind, number>> = Object.freeze({
  inaccuracy: 1,
  [MATE_DELAYED_KIND]: 1,
  mistake: 2,
  great: 3,
  blunder: 4,
  missed_win: 4,
  miss: 4,
  brilliant: 5,
})
const CURRENT_LAYER = 6

/** Longer games have no dots for moves that nothing is said about. */
const MAX_PLAIN_POINTS = 20

/** How the verdict on a move looks. */
export type GraphMarker = { color: string; layer: number } & (
  | { type: 'dot' }
  | { type: 'badge'; kind: BadgeKind }
)

export type GraphMark = {
  index: number
  x: number
  y: number
  r: number
  /** Null for the colour of the side that moved. */
  color: string | null
  layer: number
} & ({ type: 'badge'; kind: BadgeKind } | { type: 'current' | 'dot' | 'plain' })

export function graphMarkerStyle(
  entry: JudgedMove | undefined,
  showQuality = true,
): GraphMarker | null {
  const kind = entry && showQuality ? reviewBadgeKind(entry) : null
  if (!kind) return null
  const layer = GRAPH_MARKER_LAYERS[kind]
  if (kind === MATE_DELAYED_KIND) return { type: 'dot', color: MATE_DELAYED_COLOR, layer }
  const { color } = MOVE_CLASS_STYLES[kind]
  if (kind === 'inaccuracy') return { type: 'dot', color, layer }
  return { type: 'badge', kind, color, layer }
}

/** In the order in which they are drawn. */
export function graphPointMarks(
  points: readonly ScoreGraphPoint[],
  moveList: readonly MoveEntry[],
  plot: PlotRect,
  { showQuality = true, currentIndex = -1 }: { showQuality?: boolean; currentIndex?: number } = {},
): GraphMark[] {
  const marks = points.flatMap((point): GraphMark[] => {
    const { index, analyzed, winPercent } = point
    // `moveList` is read with the point's own index, so both must count alike; a point without a
    // score gets no verdict.
    const marker = analyzed ? graphMarkerStyle(moveList[index], showQuality) : null
    const isCurrent = index === currentIndex
    const place = { index, x: graphX(index, points.length, plot), y: graphY(winPercent, plot) }
    if (marker?.type === 'badge') {
      // The current move keeps its badge and only rises to the top layer. Below, `layer` must
      // follow the spread, or the marker's own would win.
      const layer = isCurrent ? CURRENT_LAYER : marker.layer
      return [{ ...place, ...marker, layer, r: badgeRadius(points.length, plot) }]
    }
    const color = marker?.color ?? null
    if (isCurrent) return [{ ...place, type: 'current', r: 3.5, color, layer: CURRENT_LAYER }]
    if (marker) return [{ ...place, type: 'dot', r: 3, color, layer: marker.layer }]
    // From 21 points on, plain dots are left out; the current point and those with a verdict have
    // returned above.
    if (points.length > MAX_PLAIN_POINTS) return []
    return [{ ...place, type: 'plain', r: 2.5, color: null, layer: 0 }]
  })
  // The sort is stable, so marks of one layer stay in the order of the points, and later ones are
  // drawn over earlier ones.
  return marks.toSorted((a, b) => a.layer - b.layer)
}
