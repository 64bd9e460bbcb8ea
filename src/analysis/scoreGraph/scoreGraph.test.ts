/*
 * Checks the score graph from the moves to what is drawn: heights, paths, areas, round numbers,
 * marks, score texts and the place of the score's pill. Most tests build moves from red's chances
 * with `movesWith` and pass them through `graphPoints`, so a wrong change of sides there shows up
 * in several of them. Exact path strings rely on the simple scale of `plotOf`.
 */
import { describe, expect, test } from 'vitest'
import type { EngineScore } from '@/core/evaluation/score'
import { i18n, translate } from '@/locales'
import type { MoveEntry } from '../moveEntry'
import { graphAdvantageBands, graphCurvePaths } from './graphCurve'
import { graphPointMarks } from './graphMarks'
import { graphPillPlacement } from './graphPill'
import { graphIndexAt, graphPlotRect, graphX, type PlotRect } from './graphPlot'
import { graphPoints } from './graphPoints'
import { graphRoundLabels } from './graphRounds'
import { graphScoreRecord, graphScoreText } from './graphScore'

/** Percent and pixels are the same here, and points stand 50 pixels apart. */
const plotOf = (count: number): PlotRect => {
  // Six points have five gaps, so the plot is 250 wide.
  const width = 50 * (count - 1)
  return { left: 0, top: 0, right: width, bottom: 100, width, height: 100 }
}

/** Moves in turn, red's first, by red's chances after them; null without a score. */
function movesWith(redChances: readonly (number | null)[]): MoveEntry[] {
  return redChances.map((percent, index) => {
    const side = index % 2 === 0 ? 'w' : 'b'
    // `winPercent` in a move is for the opponent of the one who moved. After red's move that is
    // black, so a 70 for red is stored as 30, and `graphPoints` has to turn it back.
    const winPercent = percent === null || side === 'b' ? percent : 100 - percent
    return {
      index,
      id: Math.floor(index / 2) + 1,
      moveId: `m${index}`,
      fen: null,
      side,
      moveCord: [
        [0, 0],
        [0, 0],
      ],
      move: '',
      isCapture: false,
      variantInfo: null,
      scoreInfo: winPercent === null ? null : { depth: 1, score: { cp: 0 }, winPercent },
      comment: '',
      classification: null,
      mateDelayed: null,
      specialReview: null,
      recommendedMove: null,
    }
  })
}

describe('the curve', () => {
  test('stands at even before the first score and at the last height after it', () => {
    const moves = movesWith([null, 70, null, null, 40])
    const heights = (perspective: 'w' | 'b') =>
      graphPoints(moves, perspective).map(({ winPercent }) => Math.round(winPercent))
    expect(heights('w')).toEqual([50, 70, 70, 70, 40])
    // Seen by black each height is mirrored, but the 50 before the first score stays 50.
    expect(heights('b')).toEqual([50, 30, 30, 30, 60])
  })

  test('is dashed round moves without a score, and both areas end on the middle line', () => {
    // The heights are 70, 30, 30, 60, 80, 80: the third move has no score and repeats the one
    // before. A percent of 70 lies at y 30.
    const points = graphPoints(movesWith([70, 30, null, 60, 80, 80]), 'w')
    const plot = plotOf(6)
    // The unscored move stands at x 100, so both segments that touch it are dashed, and the solid
    // line starts anew at 150.
    expect(graphCurvePaths(points, plot)).toEqual({
      solid: 'M0 30L50 70M150 40L200 20L250 20',
      dashed: 'M50 70L100 70M100 70L150 40',
    })
    // From 70 to 30 the curve crosses the middle halfway, at x 25, and both areas need a corner
    // there. They close at x 50 and open again at 150, leaving out the dashed part.
    expect(graphAdvantageBands(points, plot)).toEqual({
      upper: 'M0 50L0 30L25 50L50 50L50 50ZM150 50L150 40L200 20L250 20L250 50Z',
      lower: 'M0 50L0 50L25 50L50 70L50 50ZM150 50L150 50L200 50L250 50L250 50Z',
    })
  })

  test('finds the move at a place again, at either end and with one move alone', () => {
    const plot = graphPlotRect(300, 94)
    for (const count of [1, 2, 60, 400]) {
      const found = Array.from({ length: count }, (_, index) =>
        graphIndexAt(graphX(index, count, plot), count, plot),
      )
      expect(found).toEqual(Array.from({ length: count }, (_, index) => index))
    }
    // Places beyond the ends give the nearest move. Only a graph without moves has none to give,
    // which is -1.
    expect([graphIndexAt(-50, 60, plot), graphIndexAt(999, 60, plot)]).toEqual([0, 59])
    expect(graphIndexAt(10, 0, plot)).toBe(-1)
  })
})

test('numbers under the curve keep their distance and off what stands at either end', () => {
  const plot = graphPlotRect(300, 94)
  // 120 moves are 60 rounds.
  const points = graphPoints(movesWith(Array(120).fill(50)), 'w')
  const labels = graphRoundLabels(points, plot, { reserveLeft: 40, maxRight: 250 })
  // Every fifth round would stand too close, so the step is 10. Round 10 falls into the 40
  // reserved pixels and round 60 lies past 250.
  expect(labels.map(({ round }) => round)).toEqual([20, 30, 40, 50])
  expect(labels[1].x - labels[0].x).toBeGreaterThanOrEqual(28)
})

test('the gravest verdicts lie on top, the current move over all; plain moves only in short games', () => {
  const moves = movesWith(Array(20).fill(50))
  moves[3] = { ...moves[3], classification: 'blunder' }
  moves[4] = { ...moves[4], classification: 'inaccuracy' }
  // A best move that still put off the mate, from 2 to 5, gets a dot all the same.
  moves[5] = { ...moves[5], classification: 'best', mateDelayed: { before: 2, after: 5 } }
  const marksOf = (list: MoveEntry[], showQuality = true) =>
    graphPointMarks(graphPoints(list, 'w'), list, graphPlotRect(300, 94), {
      showQuality,
      currentIndex: 4,
    })
      .filter(({ type }) => type !== 'plain')
      .map(({ type, index }) => `${type} ${index}`)
  // The order is that of drawing, the last on top. Move 4 has a verdict too, but appears just
  // once, as the current move.
  expect(marksOf(moves)).toEqual(['dot 5', 'badge 3', 'current 4'])
  expect(marksOf(moves, false)).toEqual(['current 4'])

  const long = [...moves, ...movesWith([50])]
  const plot = graphPlotRect(300, 94)
  // Twenty moves are the most that still show a mark each. With one more, only the three that have
  // a verdict keep theirs; no move is current here.
  expect(graphPointMarks(graphPoints(moves, 'w'), moves, plot)).toHaveLength(20)
  expect(graphPointMarks(graphPoints(long, 'w'), long, plot)).toHaveLength(3)
})

// Each row holds the score, who moved, who is drawn upwards and the text. The score is for the
// opponent of the mover: +80 after red's move is black's advantage, and so -80 in red's eyes.
test.each([
  [{ cp: 80 }, 'w', 'b', 'Black +80'],
  [{ cp: 80 }, 'w', 'w', 'Red -80'],
  [{ cp: 0 }, 'w', 'w', 'Red 0'],
  [{ mate: 0 }, 'w', 'w', 'Checkmate by Red'],
  [{ mate: 0 }, 'w', 'b', 'Black is checkmated'],
  [{ mate: -3 }, 'b', 'w', 'Red is mated in 3'],
  [{ mate: 3 }, 'b', 'w', 'Red mates in 3'],
] satisfies [EngineScore, 'w' | 'b', 'w' | 'b', string][])(
  '%o after a move of %s reads for %s as "%s"',
  (score, mover, perspective, text) => {
    // The expected texts are English, so the locale must not depend on the surroundings.
    i18n.global.locale.value = 'en-US'
    const record = graphScoreRecord({ depth: 1, score }, mover, perspective)
    expect(graphScoreText(record, translate)).toBe(text)
  },
)

test('a side that has no move left without being in check is stalemated, not mated', () => {
  // Black is to move and not in check. The nearer pawn guards the point in front of the king, and
  // on the file beside it he would face the red king.
  const fen = '3k5/9/3P5/3P5/9/9/9/9/9/4K4 b'
  const score = { depth: 0, score: { mate: 0 } }
  // The text must be the same from both sides, as it names the side that is stuck and not the one
  // drawn upwards.
  for (const perspective of ['w', 'b'] as const) {
    const record = graphScoreRecord(score, 'w', perspective, fen)
    expect(graphScoreText(record, translate)).toBe('Black is stalemated')
  }
})

// The pill stands 4 pixels beside the point, on the right if it fits: 20 + 4 = 24. Near the right
// edge it goes left: 180 - 4 - 60 = 116. With room on neither side it is pushed against the right
// edge: 200 - 150 = 50. Under a high point its top is 96 - 13 - 17 = 66.
test.each([
  ['a high point', { x: 20, y: 20, width: 60 }, { left: 24, top: 66 }],
  ['a low point', { x: 20, y: 80, width: 60 }, { left: 24, top: 0 }],
  ['a point near the right edge', { x: 180, y: 80, width: 60 }, { left: 116, top: 0 }],
  ['a point without room on either side', { x: 100, y: 80, width: 150 }, { left: 50, top: 0 }],
])('the score of %s stands out of its way', (_what, point, place) => {
  const plot = { left: 0, top: 0, right: 200, bottom: 96, width: 200, height: 96 }
  expect(graphPillPlacement({ ...point, plot, height: 17, bottomReserve: 13 })).toEqual(place)
})
