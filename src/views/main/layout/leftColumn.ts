import type { WorkspacePlacement } from '@/stores/settings/defaults'

const GRAPH_GAP = 8
/** Height from which move list and move panel stand under each other instead of sharing a place. */
const STACK_HEIGHT = 310
const INSPECTOR_MIN = 140

export interface LeftColumnInput {
  placement: WorkspacePlacement
  expanded: boolean
  hasInspector: boolean
  workspaceHeight: number
  graphHeight: number
  /** Shares of the height: of the upper panels, and of the move list above the move panel. */
  split: number
  leftSplit: number
}

/** The column of the move list: what stands in it, and where the divider in it can go. */
export interface LeftColumn {
  /** Move list and move panel under each other in a narrow column. */
  stackedTop: boolean
  /** Null where nothing can be dragged. */
  divider: { value: number; min: number; max: number; span: number } | null
  /** The score graph with the gap above it; 0 without it. */
  graphRow: number
}

export function leftColumn(input: LeftColumnInput): LeftColumn {
  const { expanded, hasInspector, workspaceHeight, graphHeight, split, leftSplit } = input
  const isCenter = input.placement === 'center'
  const stackedTop =
    !isCenter && !expanded && hasInspector && workspaceHeight * split >= STACK_HEIGHT
  const graphRow = isCenter && graphHeight > 0 ? graphHeight + GRAPH_GAP : 0
  if (!stackedTop && !(isCenter && expanded && hasInspector)) {
    return { stackedTop, divider: null, graphRow }
  }

  const span = isCenter ? Math.max(1, workspaceHeight - graphRow) : workspaceHeight * split
  const movesMin = isCenter ? 110 : 90
  return {
    stackedTop,
    divider: {
      value: leftSplit > 0 ? leftSplit : isCenter ? 0.55 : 0.3,
      min: Math.max(0.25, movesMin / span),
      max: Math.min(0.75, 1 - INSPECTOR_MIN / span),
      span,
    },
    graphRow,
  }
}
