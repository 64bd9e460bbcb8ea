// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSettingsStore } from '@/stores/settings'
import { openStandInScreen } from '../../../../tests/support/standInScreen'

vi.mock('@/engine/builds/createEngineWorker', { spy: true })
vi.mock('@/engine/files/engineAssets', { spy: true })

let screen: Awaited<ReturnType<typeof openStandInScreen>>

beforeEach(async () => {
  // The fake clock comes before the screen, so that the intervals and timeouts the screen sets up
  // run on it.
  vi.useFakeTimers()
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  screen = await openStandInScreen()
  screen.loop.onToolBtnClick('analyze')
})

afterEach(() => {
  screen.close()
  localStorage.clear()
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * The async form also lets promises settle between timers, which the flushes need as they wait for
 * the pieces to stand.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** Depth and first moves of every listed line, newest group first. */
const listed = () =>
  screen.live.thinkingDetail.value.map((group) =>
    group.map((row) =>
      row.type === 'engine' ? `${row.depth} ${row.pvMoves.join(' ')}` : row.type,
    ),
  )

it('lists each pass of the search, with the lines that still come', async () => {
  useSettingsStore().engineSettings.MultiPV = 3
  await screen.say('info depth 5 multipv 1 score cp 20 pv h2e2 h9g7')
  await screen.say('info depth 5 multipv 2 score cp 10 pv b2e2', 'info depth 5 multipv 3 pv c3c4')
  // The first line is shown at once; the other two wait in the buffer for the throttle.
  expect(listed()).toEqual([['5 h2e2 h9g7']])
  await wait(100)
  expect(listed()).toEqual([['5 h2e2 h9g7', '5 b2e2', '5 c3c4']])

  await screen.say('info depth 6 multipv 1 pv b2e2', 'info depth 6 multipv 2 pv h2e2')
  await wait(100)
  expect(listed()).toEqual([
    ['6 b2e2', '6 h2e2', '5 c3c4'],
    ['5 h2e2 h9g7', '5 b2e2', '5 c3c4'],
  ])
  expect(Object.keys(screen.live.bestmoveHint.value)).toEqual(['1', '2', '3'])
})

it('expects the same reply while a line ends with its first move, and no other line’s', async () => {
  const ponder = () => screen.live.ponderHint.value[1]
  await screen.say('info depth 5 score cp 20 pv h2e2 h9g7')
  await screen.say('info depth 6 score cp 20 upperbound pv h2e2')
  await wait(100)
  // This is h9g7 as column and row, with rows counted from the top: h is 7 and rank 9 is row 0, g
  // is 6 and rank 7 is row 2. The reply comes from depth 5, as depth 6 named only h2e2.
  expect(ponder()).toEqual([
    [7, 0],
    [6, 2],
  ])
  await screen.say('info depth 7 score cp 20 pv b2e2')
  await wait(100)
  expect(ponder()).toBeUndefined()
})

it('scores the searched position, and shows nothing of it on another one', async () => {
  const searched = screen.game.moveTree
  await screen.say('info depth 5 score cp 20 pv h2e2')
  // Not awaited, so both reports are still waiting when the move is played. The score of depth 9
  // must reach the searched position all the same, and the shallower one after it must not replace
  // it.
  screen.latest().say('info depth 9 score cp 31 pv h2e2', 'info depth 3 score cp 1 pv b2e2')
  await screen.play('h2e2')
  await wait(500)
  expect(searched.scoreInfo).toMatchObject({ depth: 9, score: { cp: 31 } })
  expect(screen.state.startScore.value.scoreInfo).toBe(searched.scoreInfo)
  expect(screen.game.moveTree.scoreInfo).toBeNull()
  expect(screen.live.bestmoveHint.value).toEqual({})
  expect(listed()).toEqual([['5 h2e2']])
})

it('marks a move as soon as the score of its position is steady', async () => {
  await screen.say('info depth 15 score cp 20 pv h2e2')
  await screen.play('h0g2')
  await screen.say('bestmove h2e2')
  // Scores are from the side to move: 20 for red before h0g2 and 600 for black after it make a
  // loss of 620. Depth 8 is below STEADY_DEPTH, so the mark has to wait for depth 15.
  await screen.say('info depth 8 score cp 600 pv h9g7')
  await wait(500)
  const marked = () => screen.state.movePairList.value.map(({ classification }) => classification)
  expect(marked()).toEqual([null])
  await screen.say('info depth 15 score cp 600 pv h9g7')
  await wait(500)
  expect(marked()).toEqual(['blunder'])
})

it('gives the score of one game to no other', async () => {
  await screen.say('info depth 5 score cp 20 pv h2e2')
  screen.latest().say('info depth 9 score cp 31 pv h2e2')
  screen.game.newGame('3k5/9/9/9/9/9/9/9/R8/4K4 w')
  // Nothing has been awaited since the new game, so this still comes from the old search. Its fen
  // doesn't fit the new start position, and the score queued before belongs to a node under
  // another root.
  screen.latest().say('info depth 10 score cp 31 pv h2e2')
  await wait(500)
  expect(screen.state.startScore.value.scoreInfo).toBeNull()
})

it('takes the best of some moves for no verdict on the position', async () => {
  await screen.say('info depth 5 score cp 20 pv h2e2')
  screen.loop.onToolBtnClick('banMove')
  await screen.say('bestmove h2e2')
  // With h2e2 banned the search covers only the remaining moves. Its -300 is shown as the live
  // score, but the tree keeps the 20 of depth 5.
  await screen.say('info depth 9 score cp -300 pv a0a1')
  await wait(100)
  expect(screen.game.moveTree.scoreInfo).toMatchObject({ depth: 5 })
  expect(screen.live.liveMultiPvScores.value[1]).toMatchObject({ move: 'a0a1' })
})

it('turns the scores with the board', async () => {
  await screen.play('h2e2')
  await screen.say('bestmove h2e2')
  await screen.say('info depth 5 score cp 20 pv h9g7')
  screen.state.setBoardView({ flipBoard: true })
  await screen.say('info depth 6 score cp 20 pv h9g7')
  await wait(100)
  // The newest group comes first. Black is to move in both, so 20 stays 20 with black at the
  // bottom and is -20 with red there; the older row keeps the view it was made with.
  expect(screen.live.thinkingDetail.value.flat()).toMatchObject([
    { board_side: 'b', move_side: 'b', score: { cp: 20 } },
    { board_side: 'w', move_side: 'b', score: { cp: -20 } },
  ])
})
