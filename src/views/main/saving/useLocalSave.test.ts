// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { keepBoard, POINTER_KEY, TREE_KEY } from '@/services/keptBoards'
import { openFirstBoard } from '../game/openFirstBoard'
import { type GameState, useGameState } from '../game/useGameState'
import { useLocalSave } from './useLocalSave'

let state: GameState
let save: ReturnType<typeof useLocalSave>
let app: App
let isAnimating = false
let isReadonly = false
let recordId: string | null = null
const saveSoon = vi.fn()
/**
 * Calls still reach the real storage, so tests can both count writes and reopen what was written.
 */
const setItem = vi.spyOn(Storage.prototype, 'setItem')
const writes = (key: string) => setItem.mock.calls.filter(([written]) => written === key).length

beforeEach(() => {
  vi.useFakeTimers()
  isAnimating = false
  isReadonly = false
  recordId = null
  saveSoon.mockClear()
  localStorage.clear()
  sessionStorage.clear()
  setItem.mockClear()
  state = useGameState()
  // Mounting runs the hooks of useLocalSave, which add the listener that the pagehide test relies
  // on.
  app = createApp({
    setup() {
      save = useLocalSave({
        state,
        keep: (texts) => keepBoard(texts, false),
        record: {
          // The getters read the variables at each call, so a test can swap the record or make it
          // read-only after setup.
          getId: () => recordId,
          isReadonly: () => isReadonly,
          writeTreeParts: () => state.game.serializeMoveTreeParts(),
          saveSoon,
          persist: () => true,
        },
        isAnimating: () => isAnimating,
        describeBoard: () => ({}),
        applyPendingScoreWrites: () => {},
      })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

/**
 * useLocalSave watches only the scores. Moves have to be reported, or no write would be scheduled.
 */
function play(...moves: string[]) {
  for (const move of moves) state.game.makeMoveByString(move)
  save.saveGameState()
}

// The first four saves are 900 ms apart, less than the pause, so one write follows the last. The
// next twelve span 6000 ms without a pause and pass the limit of 5000 ms once.
it('writes once after the last of several changes, and in time when they go on', () => {
  for (let change = 0; change < 4; change++) {
    save.saveGameState()
    vi.advanceTimersByTime(900)
  }
  expect(writes(TREE_KEY)).toBe(0)
  vi.advanceTimersByTime(700)
  expect(writes(TREE_KEY)).toBe(1)

  for (let change = 0; change < 12; change++) {
    save.saveGameState()
    vi.advanceTimersByTime(500)
  }
  expect(writes(TREE_KEY)).toBe(2)
})

// Being busy delays the write beyond the usual limit of 5000 ms, but it comes before 7600 ms even
// if the animation never ends.
it('waits for pieces to arrive, but not for ever', () => {
  isAnimating = true
  save.saveGameState()
  vi.advanceTimersByTime(6900)
  expect(writes(TREE_KEY)).toBe(0)
  vi.advanceTimersByTime(700)
  expect(writes(TREE_KEY)).toBe(1)
})

// Without a reported change treeChanged stays false, and the tree text is left out of what is
// handed to keep.
it('writes only the place in the game after a step', () => {
  save.saveMoveTreePtr()
  vi.advanceTimersByTime(2000)
  expect([writes(TREE_KEY), writes(POINTER_KEY)]).toEqual([0, 1])
})

// The tree is serialized when the write happens, so the note and the turned board are included
// even though the timer never ran out.
it('has everything on the device when the page goes, the note of this moment included', () => {
  play('h2e2', 'h9g7')
  state.game.undoMove()
  state.setMoveComment('central cannon')
  state.setBoardView({ flipBoard: true })
  save.saveGameState()
  window.dispatchEvent(new Event('pagehide'))

  const reopened = useGameState()
  openFirstBoard(reopened, { kind: 'nothing' })
  expect(reopened.movePairList.value.map(({ move }) => move)).toEqual(['h2e2', 'h9g7'])
  expect(reopened.game.moveTree.move).toBe('h2e2')
  expect(reopened.moveComment.value).toBe('central cannon')
  expect(reopened.flipBoard.value).toBe(true)
})

// With a read-only record write() returns before it reaches keep, so b2e2 never replaces the
// stored h2e2.
it('keeps the own game while somebody else’s is on the board', () => {
  play('h2e2')
  save.flushLocalSave()
  isReadonly = true
  state.game.newGame()
  play('b2e2')
  save.flushLocalSave()

  const reopened = useGameState()
  openFirstBoard(reopened, { kind: 'nothing' })
  expect(reopened.movePairList.value.map(({ move }) => move)).toEqual(['h2e2'])
})

it('sets a game aside that it cannot read', () => {
  localStorage.setItem(TREE_KEY, '{"moveTree":"[DhtmlXQ')
  localStorage.setItem(POINTER_KEY, '{}')
  openFirstBoard(useGameState(), { kind: 'nothing' })
  expect(localStorage.getItem('QIVORA_MOVE_TREE_UNREADABLE')).toBe('{"moveTree":"[DhtmlXQ')
  expect(localStorage.getItem('QIVORA_MOVE_TREE_PTR_UNREADABLE')).toBe('{}')
})

// A failed write leaves treeChanged set. The following save reports only a step, yet the tree text
// goes along with it.
it('keeps the changes of a failed write for the next one', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  play('h2e2')
  setItem.mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  save.flushLocalSave()
  expect(warn).toHaveBeenCalledOnce()
  save.saveMoveTreePtr()
  save.flushLocalSave()
  expect(localStorage.getItem(TREE_KEY)).toContain('moveTree')
  warn.mockRestore()
})

// The change is noted under "first", but "second" is on the board when it is written, so saveSoon
// isn't called. The note is dropped with that write, and a mere step doesn't bring it back. Only
// h9g7, played under "second", matches.
it('marks the record that changed, not the one that has taken its place since', () => {
  recordId = 'first'
  play('h2e2')
  recordId = 'second'
  save.flushLocalSave()
  expect(saveSoon).not.toHaveBeenCalled()
  save.saveMoveTreePtr()
  save.flushLocalSave()
  expect(saveSoon).not.toHaveBeenCalled()
  play('h9g7')
  save.flushLocalSave()
  expect(saveSoon).toHaveBeenCalledOnce()
})
