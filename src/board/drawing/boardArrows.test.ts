/*
 * Checks which arrows are listed for what a host supplies, and how they look. Each case lays a few
 * sources over an empty set and passes them to `listBoardArrows`. The table compares only the
 * labels, which is enough to tell how many arrows there are, in which order and with what number;
 * head angles and colours have tests of their own.
 */
import { describe, expect, it } from 'vitest'
import type { MoveCord } from '@/core/types'
import type { CandidateArrow } from '../boardMarks'
import { type ArrowSources, listBoardArrows } from './boardArrows'

const CANNON: MoveCord = [
  [7, 7],
  [4, 7],
]
const KNIGHT: MoveCord = [
  [7, 9],
  [6, 7],
]
/** Ends where the cannon's does. */
const OTHER_CANNON: MoveCord = [
  [1, 7],
  [4, 7],
]

/**
 * Both switches are on, so a case gets no arrows only because of what it sets itself.
 */
const NOTHING: ArrowSources = {
  bestmoveHint: {},
  ponderHint: {},
  banMoves: [],
  moveVariants: [],
  candidateArrows: null,
  reviewPreview: null,
  showArrows: true,
  showMoveVariants: true,
  arrowHeadAngle: 50,
}

function labelsOf(sources: Partial<ArrowSources>) {
  const { tree, engine } = listBoardArrows({ ...NOTHING, ...sources })
  // An arrow without a label still gives an entry, undefined, while a missing arrow gives none.
  return [...tree, ...engine].map(({ label }) => label?.text)
}

const candidate = (moveCord: MoveCord, more: Partial<CandidateArrow> = {}): CandidateArrow => ({
  moveCord,
  index: 1,
  kind: 'tree',
  ...more,
})

// Each row holds the name, the sources that differ from `NOTHING`, and the expected labels. Where
// a move is repeated, the first index stays: of 0, 1 and 2 the second cannon's 1 drops out.
it.each<[string, Partial<ArrowSources>, unknown[]]>([
  ['one engine line without a number', { bestmoveHint: { 1: CANNON } }, [undefined]],
  [
    'lines with the same move in one arrow',
    { bestmoveHint: { 1: CANNON, 2: KNIGHT, 3: CANNON } },
    ['1·3', '2'],
  ],
  ['moves kept from the engine', { banMoves: ['h2e2'] }, [undefined]],
  ['no arrows of the engine when they are off', { banMoves: ['h2e2'], showArrows: false }, []],
  ['no single variant', { moveVariants: [{ moveCord: CANNON, index: 1 }] }, []],
  [
    'all variants',
    {
      moveVariants: [
        { moveCord: CANNON, index: 1 },
        { moveCord: KNIGHT, index: 2 },
      ],
    },
    [1, 2],
  ],
  [
    'a variant once, however often the game has it',
    {
      moveVariants: [CANNON, CANNON, KNIGHT].map((moveCord, index) => ({ moveCord, index })),
    },
    [0, 2],
  ],
  ['a single candidate', { candidateArrows: [candidate(CANNON)] }, [1]],
  [
    'the current move without a number',
    { candidateArrows: [candidate(CANNON, { current: true })] },
    [undefined],
  ],
  ['a previewed move', { reviewPreview: { from: CANNON[0], to: CANNON[1] } }, ['']],
  [
    'no previewed move that has its arrow already',
    { reviewPreview: { from: CANNON[0], to: CANNON[1], merged: true } },
    [],
  ],
])('shows %s', (_, sources, labels) => {
  expect(labelsOf(sources)).toEqual(labels)
})

describe('an arrow', () => {
  it('has a narrower head where several end', () => {
    const { tree, engine } = listBoardArrows({
      ...NOTHING,
      bestmoveHint: { 1: CANNON, 2: KNIGHT },
      candidateArrows: [candidate(OTHER_CANNON)],
    })
    // The tree comes first. Its arrow and the first engine line both end on 4, 7 and share the
    // narrower head; the knight is alone on its square and keeps the 50 asked for.
    expect([...tree, ...engine].map(({ headAngle }) => headAngle)).toEqual([42, 42, 50])
  })

  it('under the pointer is stronger in all its colours', () => {
    const { tree } = listBoardArrows({
      ...NOTHING,
      candidateArrows: [candidate(CANNON, { kind: 'engine', highlighted: true })],
    })
    // Only the alphas rise, from 0.32, 0.18 and 0.55; the blue stays that of an engine's
    // candidate.
    expect(tree[0]).toMatchObject({
      fill: 'rgba(41, 121, 255, 0.95)',
      outline: 'rgba(41, 121, 255, 0.7)',
      headSize: 17.5,
      label: { bg: 'rgba(41, 121, 255, 0.95)' },
    })
  })
})
