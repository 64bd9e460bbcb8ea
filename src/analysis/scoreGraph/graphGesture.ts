/** Pixels of travel that turn a press into a swipe of the page, which isn't ours. */
const SLOP = 10

/** One finger on the graph. */
export type GraphGestureState =
  | { phase: 'idle' }
  | { phase: 'pressing'; startX: number; startY: number; index: number }
  /** The finger has taken hold of the curve and moves along it. */
  | { phase: 'scrub'; index: number }

interface Spot {
  x: number
  y: number
  /** The point of the curve under the finger. */
  index: number
}

export type GraphGestureEvent =
  | ({ type: 'down' | 'move' } & Spot)
  /** `far` from the graph a finger lets go without a choice. */
  | { type: 'up'; index: number; far: boolean }
  /** The finger has rested long enough. */
  | { type: 'timer' }
  | { type: 'cancel' }

export type GraphGestureAction =
  | { type: 'tap' | 'scrubStart' | 'scrubMove'; index: number }
  | { type: 'scrubEnd'; index: number | null }

export interface GraphGestureStep {
  state: GraphGestureState
  action: GraphGestureAction | null
  /** The event is used up: the page must not scroll by it. */
  capture: boolean
}

const IDLE: GraphGestureState = { phase: 'idle' }

export function graphGestureReducer(
  state: GraphGestureState,
  event: GraphGestureEvent,
): GraphGestureStep {
  if (event.type === 'down') {
    const { x, y, index } = event
    return step({ phase: 'pressing', startX: x, startY: y, index })
  }
  if (state.phase === 'pressing') return whilePressing(state, event)
  if (state.phase === 'scrub') return whileScrubbing(state, event)
  return step(state)
}

function step(
  state: GraphGestureState,
  action: GraphGestureAction | null = null,
  capture = false,
): GraphGestureStep {
  return { state, action, capture }
}

function whilePressing(
  state: GraphGestureState & { phase: 'pressing' },
  event: GraphGestureEvent,
): GraphGestureStep {
  const { startX, startY, index } = state
  switch (event.type) {
    case 'move':
      return step(Math.hypot(event.x - startX, event.y - startY) > SLOP ? IDLE : state)
    case 'timer':
      return step({ phase: 'scrub', index }, { type: 'scrubStart', index })
    case 'up':
      return step(IDLE, { type: 'tap', index: event.index })
    default:
      return step(IDLE)
  }
}

function whileScrubbing(
  state: GraphGestureState & { phase: 'scrub' },
  event: GraphGestureEvent,
): GraphGestureStep {
  switch (event.type) {
    case 'move': {
      const { index } = event
      if (index === state.index) return step(state, null, true)
      return step({ phase: 'scrub', index }, { type: 'scrubMove', index }, true)
    }
    case 'up':
      return step(IDLE, { type: 'scrubEnd', index: event.far ? null : event.index }, true)
    case 'cancel':
      return step(IDLE, { type: 'scrubEnd', index: null })
    default:
      return step(state)
  }
}
