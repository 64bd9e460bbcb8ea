import { onBeforeUnmount } from 'vue'
import {
  type GraphGestureAction,
  type GraphGestureEvent,
  type GraphGestureState,
  graphGestureReducer,
} from './graphGesture'

/** How long a finger rests before it takes hold of the curve. */
const PRESS_MS = 350
/** Browsers send the events of a mouse after a touch. */
const QUIET_MS = 800
const FAR_MARGIN = 48

export interface GraphTouchOptions {
  /** The point of the curve at a place of the window; -1 when there is none. */
  indexAt: (clientX: number) => number
  act: (action: GraphGestureAction) => void
}

/** Whether a finger has left the graph upwards or downwards. */
export function isFarFromGraph(
  { top, bottom }: Pick<DOMRect, 'top' | 'bottom'>,
  clientY: number,
  margin = FAR_MARGIN,
): boolean {
  return clientY < top - margin || clientY > bottom + margin
}

/** Taps, and dragging along the curve after a long press. All else belongs to the page. */
export function useGraphTouch({ indexAt, act }: GraphTouchOptions) {
  let gesture: GraphGestureState = { phase: 'idle' }
  let pressTimer: ReturnType<typeof setTimeout> | undefined
  let lastTouchAt = Number.NEGATIVE_INFINITY

  /** Answers whether the event is used up. */
  function feed(event: GraphGestureEvent): boolean {
    const { state, action, capture } = graphGestureReducer(gesture, event)
    gesture = state
    if (state.phase !== 'pressing') clearTimeout(pressTimer)
    if (action) act(action)
    return capture
  }

  function handle(event: TouchEvent, read: (touch: Touch) => GraphGestureEvent): void {
    lastTouchAt = performance.now()
    const touch = event.changedTouches.item(0)
    if (!touch || !feed(read(touch))) return
    if (event.cancelable) event.preventDefault()
    event.stopPropagation()
  }

  const spotOf = ({ clientX, clientY }: Touch) => ({
    x: clientX,
    y: clientY,
    index: indexAt(clientX),
  })

  function onTouchstart(event: TouchEvent): void {
    clearTimeout(pressTimer)
    handle(event, (touch) => {
      const spot = spotOf(touch)
      if (event.touches.length > 1 || spot.index < 0) return { type: 'cancel' }
      pressTimer = setTimeout(() => feed({ type: 'timer' }), PRESS_MS)
      return { type: 'down', ...spot }
    })
  }

  function onTouchmove(event: TouchEvent): void {
    handle(event, (touch) => ({ type: 'move', ...spotOf(touch) }))
  }

  function onTouchend(event: TouchEvent): void {
    const graph = event.currentTarget
    handle(event, ({ clientX, clientY }) => ({
      type: 'up',
      index: indexAt(clientX),
      far: graph instanceof Element && isFarFromGraph(graph.getBoundingClientRect(), clientY),
    }))
  }

  function cancel(): void {
    feed({ type: 'cancel' })
  }

  onBeforeUnmount(cancel)

  return {
    onTouchstart,
    onTouchmove,
    onTouchend,
    cancel,
    hasJustTouched: () => performance.now() - lastTouchAt < QUIET_MS,
  }
}
