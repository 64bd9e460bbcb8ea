/*
 * Feeds rows of events through `graphGestureReducer`, carrying the state from one to the next, and
 * compares each step's action and capture, written as a short string. Every row must end idle.
 */
import { expect, test } from 'vitest'
import { type GraphGestureEvent, type GraphGestureState, graphGestureReducer } from './graphGesture'

const down: GraphGestureEvent = { type: 'down', x: 100, y: 50, index: 4 }
const moveTo = (x: number, index: number): GraphGestureEvent => ({ type: 'move', x, y: 50, index })
const up = (index: number, far = false): GraphGestureEvent => ({ type: 'up', index, far })
const rest: GraphGestureEvent = { type: 'timer' }

// The press starts at x 100 and the slop is 10 pixels: 105 is still a tap, 111 a swipe. In the
// long press, the move to 104 keeps index 4 and so yields only the capture.
test.each<[string, GraphGestureEvent[], string[]]>([
  ['a tap chooses', [down, moveTo(105, 5), up(5)], ['', '', 'tap 5']],
  ['a swipe is the page’s', [down, moveTo(111, 5), rest, up(6)], ['', '', '', '']],
  [
    'a long press takes hold of the curve, and letting go chooses',
    [down, rest, moveTo(104, 4), moveTo(140, 7), up(8)],
    ['', 'scrubStart 4', 'captured', 'scrubMove 7 captured', 'scrubEnd 8 captured'],
  ],
  [
    'letting go far away chooses nothing',
    [down, rest, up(8, true)],
    ['', 'scrubStart 4', 'scrubEnd null captured'],
  ],
  [
    'a second finger or a call ends it without a choice',
    [down, rest, { type: 'cancel' }, up(8)],
    ['', 'scrubStart 4', 'scrubEnd null', ''],
  ],
])('%s', (_what, events, expected) => {
  let state: GraphGestureState = { phase: 'idle' }
  const steps = events.map((event) => {
    const { action, capture, ...next } = graphGestureReducer(state, event)
    state = next.state
    // A step with neither action nor capture becomes an empty string.
    return [action && `${action.type} ${action.index}`, capture && 'captured']
      .filter(Boolean)
      .join(' ')
  })
  expect(steps).toEqual(expected)
  expect(state).toEqual({ phase: 'idle' })
})
