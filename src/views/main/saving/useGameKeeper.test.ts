// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { POINTER_KEY, TREE_KEY } from '@/services/boardTexts'
import { keepBoard } from '@/services/keptBoards'
import { openFirstBoard } from '../game/openFirstBoard'
import { type GameState, useGameState } from '../game/useGameState'
import { useTreeEdits } from '../game/useTreeEdits'
import { readRecordInfo } from '../record/recordInfo'
import { type RecordIdentity, useRecordIdentity } from '../record/useRecordIdentity'
import { useGameKeeper } from './useGameKeeper'
import { useLastKept } from './useLastKept'

let state: GameState
let identity: RecordIdentity
let keeper: ReturnType<typeof useGameKeeper>
let app: App
let isAnimating = false
let isAtStake = false
const setItem = vi.spyOn(Storage.prototype, 'setItem')
/**
 * The spy sits on the prototype, so writes to localStorage and sessionStorage are both counted.
 */
const writes = (key: string) => setItem.mock.calls.filter(([written]) => written === key).length

// Fake timers come first so that those of the keeper are fake too, and storage is emptied before
// useGameKeeper runs, since it looks for tried moves during setup.
beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  isAnimating = isAtStake = false
  localStorage.clear()
  sessionStorage.clear()
  state = useGameState()
  identity = useRecordIdentity()
  // The keeper registers lifecycle hooks, so it needs a mounted component: without one the
  // pagehide listener would be missing.
  app = createApp({
    setup() {
      keeper = useGameKeeper({
        state,
        identity,
        lastKept: useLastKept(state),
        keep: (texts) => keepBoard(texts, false),
        isAtStake: () => isAtStake,
        record: {
          writeTreeParts: () => state.game.serializeMoveTreeParts(),
          persistCloudRecord: () => null,
          saveSoon: () => {},
        },
        isAnimating: () => isAnimating,
        applyPendingScoreWrites: () => {},
      })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  play('h2e2')
  // Each test starts with h2e2 already on the device. Clearing the spy afterwards keeps this write
  // out of the counts.
  keeper.flushLocalSave()
  setItem.mockClear()
})
afterEach(() => {
  // Unmounting flushes once more and clears the later timer, so it has to happen while the timers
  // are still fake.
  app.unmount()
  vi.useRealTimers()
})

const moveIds = () => state.game.moveTree.getSiblings().map(({ moveId }) => moveId)

/** As the next visit finds it. */
function reopen(): GameState {
  const reopened = useGameState()
  openFirstBoard(reopened, { kind: 'nothing' })
  return reopened
}
const movesOf = ({ movePairList }: GameState) => movePairList.value.map(({ move }) => move)

function play(...moves: string[]) {
  for (const move of moves) state.game.makeMoveByString(move)
}

// Changes at 0, 900, 1800 and 2700 ms never leave the pause of 1000 ms, so nothing is written by
// 3600. The write falls due at 3700, before the limit of 5000. In the second round changes come
// every 500 ms for 6000 ms: the pause is never reached, and the limit forces the one further
// write.
it('writes once after the last of several changes, and in time when they go on', () => {
  for (const change of ['a', 'b', 'c', 'd']) {
    state.setMoveComment(change)
    vi.advanceTimersByTime(900)
  }
  expect(writes(TREE_KEY)).toBe(0)
  vi.advanceTimersByTime(700)
  expect(writes(TREE_KEY)).toBe(1)

  for (let change = 0; change < 12; change++) {
    state.setMoveComment(`${change}`)
    vi.advanceTimersByTime(500)
  }
  expect(writes(TREE_KEY)).toBe(2)
})

// After 6900 ms the pause and the longest delay are both over, yet the animation still holds the
// write back. By 7600 ms it has happened although isAnimating still answers true.
it('waits for pieces to arrive, but not for ever', () => {
  isAnimating = true
  play('h9g7')
  vi.advanceTimersByTime(6900)
  expect(writes(TREE_KEY)).toBe(0)
  vi.advanceTimersByTime(700)
  expect(writes(TREE_KEY)).toBe(1)
})

// A step back leaves tree and scores as they were marked, so the keeper reuses what it wrote and
// passes no tree on.
it('writes only the place in the game after a step', () => {
  state.game.undoMove()
  vi.advanceTimersByTime(2000)
  expect([writes(TREE_KEY), writes(POINTER_KEY)]).toEqual([0, 1])
})

// The rows hold functions because state and identity exist only after beforeEach; moveIds() is
// likewise read when the change is made.
it.each<[string, () => unknown]>([
  ['a removed move', () => state.game.deleteMove(state.game.moveTree)],
  ['another order of moves', () => useTreeEdits(state).moveVariantToRank(moveIds()[1], 0)],
  [
    'a note on the start position',
    () => {
      // The note belongs to the position shown, so the board has to go to the start first.
      state.game.gotoStart()
      state.setMoveComment('the final')
    },
  ],
  ['another main line', () => useTreeEdits(state).leadWithVariant(moveIds()[0])],
  ['a cleared analysis', () => useTreeEdits(state).clearAnalysis()],
  ['another name of the game', () => identity.setDraft({ title: 'Final' })],
])('keeps %s without being told', (_, change) => {
  // Playing b2e2 from the start gives h2e2 a sibling, which the rows about order and main line
  // need. The score and the finding give the cleared analysis something to remove.
  state.game.gotoStart()
  play('b2e2')
  state.game.moveTree.scoreInfo = { depth: 9, score: { cp: 3 } }
  state.noteFindings()
  keeper.flushLocalSave()
  // The text is compared as a whole: a change that the keeper doesn't watch, or takes for the game
  // already written, would leave it identical.
  const before = localStorage.getItem(TREE_KEY)
  change()
  vi.advanceTimersByTime(2000)
  expect(localStorage.getItem(TREE_KEY)).not.toBe(before)
})

// No time passes before pagehide, so only the flush can have written this. The note belongs to
// h2e2, where the board stands after the step back, while h9g7 remains in the line.
it('has everything on the device when the page goes, the note of this moment included', () => {
  play('h9g7')
  state.game.undoMove()
  state.setMoveComment('central cannon')
  state.setBoardView({ flipBoard: true })
  window.dispatchEvent(new Event('pagehide'))

  const reopened = reopen()
  expect(movesOf(reopened)).toEqual(['h2e2', 'h9g7'])
  expect(reopened.game.moveTree.move).toBe('h2e2')
  expect(reopened.moveComment.value).toBe('central cannon')
  expect(reopened.flipBoard.value).toBe(true)
})

// Nothing awaits or advances a timer between the new game and the shared identity, so the empty
// board can't be written over h2e2 in between.
it('keeps the own game behind somebody else’s, until much was tried on that', () => {
  state.game.newGame()
  identity.changeIdentity({ shared: { ...readRecordInfo({ title: 'Final' }), id: 'shared' } })
  play('b2e2')
  keeper.flushLocalSave()
  expect(movesOf(reopen())).toEqual(['h2e2'])

  // From here the keeper remembers this shared game as tried on, and the next flush replaces the
  // own game with both moves.
  isAtStake = true
  play('h9g7')
  keeper.flushLocalSave()
  expect(movesOf(reopen())).toEqual(['b2e2', 'h9g7'])
})

// The tree text is cut off in the middle of its JSON. The pointer is set aside with it, unchanged,
// although it would parse by itself.
it('sets a game aside that it cannot read', () => {
  localStorage.setItem(TREE_KEY, '{"moveTree":"[DhtmlXQ')
  localStorage.setItem(POINTER_KEY, '{}')
  reopen()
  expect(localStorage.getItem('QIVORA_MOVE_TREE_UNREADABLE')).toBe('{"moveTree":"[DhtmlXQ')
  expect(localStorage.getItem('QIVORA_MOVE_TREE_PTR_UNREADABLE')).toBe('{}')
})

// The second row needs more than 11,000 ms: the failed write waits 10,000 ms for another try,
// which then goes through the usual pause of 1000 ms.
it.each<[string, () => unknown]>([
  ['with the next one', () => state.game.undoMove()],
  ['soon, without another change', () => vi.advanceTimersByTime(12_000)],
  ['when the page goes', () => window.dispatchEvent(new Event('pagehide'))],
])('makes up for a failed write %s', (_, goOn) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  play('h9g7')
  // Only the next call throws; later ones reach the real storage again, so the repeated write can
  // succeed.
  setItem.mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  keeper.flushLocalSave()
  expect(warn).toHaveBeenCalledOnce()
  goOn()
  vi.advanceTimersByTime(2000)
  expect(movesOf(reopen())).toEqual(['h2e2', 'h9g7'])
  warn.mockRestore()
})
