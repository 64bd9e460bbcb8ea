// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { useEngineStore } from '@/engine/engineStore'
import { openStandInScreen } from '../../../../tests/support/standInScreen'
import { useEvalBar } from './useEvalBar'

// With spy, the modules keep their real behaviour while their exports can be watched or replaced.
vi.mock('@/engine/builds/createEngineWorker', { spy: true })
vi.mock('@/engine/files/engineAssets', { spy: true })

// Fake timers and the silenced console would otherwise carry over into the next test.
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('keeps an answer only while the next one about the same game is on its way', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const screen = await openStandInScreen()
  const { evalBarShown } = useEvalBar(screen)
  const shown = async () => {
    // The bar follows through watchers, so it is read only after the screen has settled.
    await screen.settle()
    return evalBarShown.value?.value
  }
  screen.loop.onToolBtnClick('analyze')
  await screen.say('info depth 9 score cp 300 pv h2e2')
  expect(await shown()).toBe('300')
  // From here on the engine answers with a move banned. Its -900 tells nothing about the position
  // itself, so the bar has to stay at 300.
  screen.loop.onToolBtnClick('banMove')
  await screen.say('bestmove h2e2')
  await screen.say('info depth 9 score cp -900 pv a0a1')
  await vi.advanceTimersByTimeAsync(100)
  // The position is still worth what its best move leaves.
  expect(await shown()).toBe('300')
  // The new position has no score yet; the 300 seen now is the answer held from before the move.
  await screen.play('h2e2')
  expect(await shown()).toBe('300')
  const engine = useEngineStore()
  // Once no answer can be expected, the held one must go.
  engine.engineGaveUp = true
  expect(await shown()).toBeUndefined()

  engine.engineGaveUp = false
  // Back at the position that was searched, its stored score shows again.
  screen.game.undoMove()
  expect(await shown()).toBe('300')
  // A held answer must not pass from one game to another.
  screen.game.newGame()
  expect(await shown()).toBeUndefined()
  screen.close()
})

it('keeps the last word of a search that ends with a move at once', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const screen = await openStandInScreen()
  const { evalBarShown } = useEvalBar(screen)
  screen.loop.onToolBtnClick('play_red')
  await screen.say('info depth 1 score cp 100 pv h2e2')
  // Score and move arrive together, so the mate may never have been shown before the position
  // changes.
  await screen.say('info depth 9 score mate 5 pv h2e2', 'bestmove h2e2')
  await screen.settle()
  // Black to move proves that the move was played, so the mate in 5 comes from the position before
  // it.
  expect(screen.game.turn).toBe('b')
  expect(evalBarShown.value).toMatchObject({ tier: 'mate', favored: 'red', value: '5' })
  screen.close()
})
