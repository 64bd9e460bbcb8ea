// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import {
  type BoardGuardAnswer,
  type BoardGuardProvider,
  type BoardGuardRisk,
  useBoardGuardStore,
} from './boardGuard'

const MOVES: BoardGuardRisk = { kind: 'unsaved', moves: 12 }
/**
 * `editing` makes `isAboutMoves` false, so discarding this game offers no undo, unlike `MOVES`.
 */
const NOTES: BoardGuardRisk = { kind: 'unsaved', moves: 0, editing: true }
const SHARED: BoardGuardRisk = { kind: 'readonly', moves: 0 }
const OWN: BoardGuardRisk = { kind: 'imported', moves: 0 }
/** Only a new game takes its changes. */
const REFUSED: BoardGuardRisk = { ...OWN, refused: true }

beforeEach(() => setActivePinia(createPinia()))

/**
 * Registers a screen that agrees to everything; `provider` overrides single answers of it.
 */
function showBoard(risk: BoardGuardRisk, provider: Partial<BoardGuardProvider> = {}) {
  const guard = useBoardGuardStore()
  const screen = {
    willReplace: () => true,
    flush: async () => {},
    assess: () => risk,
    snapshot: () => vi.fn(),
    save: vi.fn(),
    giveUp: () => {},
    saveHeld: async () => true,
    discardHeld: async () => true,
    ...provider,
  }
  guard.register(screen)
  return { guard, screen }
}

/**
 * Plays both the caller and the user: it answers the question, then runs the returned function as
 * if the board had been replaced. True means that the replacement may go ahead.
 */
async function replace(answer: BoardGuardAnswer, again = () => {}) {
  const guard = useBoardGuardStore()
  const confirmed = guard.confirmReplacement('newGame', again)
  // The question appears only after `flush` has been awaited. An earlier answer would find nobody
  // waiting, and the later question would stay open for good.
  await vi.waitUntil(() => guard.prompt)
  guard.answer(answer)
  const offerUndo = await confirmed
  offerUndo?.()
  return offerUndo !== null
}

// `save` goes ahead at once only for `OWN`, where `saveHeld` answers true. `MOVES`, `SHARED` and
// `REFUSED` go through `screen.save`, so the replacement waits for `again`. Of the discarded games
// only `MOVES` can come back.
it.each<[BoardGuardRisk, BoardGuardAnswer, { goes: boolean; undo: boolean }]>([
  [MOVES, 'cancel', { goes: false, undo: false }],
  [MOVES, 'discard', { goes: true, undo: true }],
  [MOVES, 'save', { goes: false, undo: false }],
  [NOTES, 'discard', { goes: true, undo: false }],
  [SHARED, 'discard', { goes: true, undo: false }],
  [SHARED, 'save', { goes: false, undo: false }],
  [OWN, 'cancel', { goes: false, undo: false }],
  [OWN, 'discard', { goes: true, undo: false }],
  [OWN, 'save', { goes: true, undo: false }],
  [REFUSED, 'save', { goes: false, undo: false }],
  [REFUSED, 'discard', { goes: true, undo: false }],
])('has %j replaced after "%s": %j', async (risk, answer, { goes, undo }) => {
  const { guard } = showBoard(risk)
  expect(await replace(answer)).toBe(goes)
  expect(guard.undo !== null).toBe(undo)
})

it('keeps an own game whose changes can neither be saved nor given up', async () => {
  // For an own record the screen's answer is the result of `mayLose`, so false keeps the game even
  // after `discard`.
  showBoard(OWN, { saveHeld: async () => false, discardHeld: async () => false })
  expect(await replace('save')).toBe(false)
  expect(await replace('discard')).toBe(false)
})

it('asks nobody about a few moves, but can bring them back', async () => {
  const restore = vi.fn()
  // Kind `none` skips the question, but 3 moves are more than 0, so a snapshot is still taken.
  const { guard } = showBoard({ kind: 'none', moves: 3 }, { snapshot: () => restore })
  const offerUndo = await guard.confirmReplacement('open', () => {})
  offerUndo?.()
  guard.runUndo()
  expect(restore).toHaveBeenCalled()
})

it('goes on to what was asked for once the game is saved', async () => {
  const again = vi.fn()
  const { screen } = showBoard(MOVES)
  await replace('save', again)
  expect(screen.save).toHaveBeenCalledWith(MOVES, again)
})

it('saves what saves itself before it judges', async () => {
  let risk = OWN
  const { guard } = showBoard(OWN, {
    async flush() {
      // The risk changes one microtask late. If `assess` didn't wait for `flush`, it would still
      // see `OWN` and open a question that nobody answers here.
      await Promise.resolve()
      risk = { kind: 'none', moves: 0 }
    },
    assess: () => risk,
  })
  expect(await guard.confirmReplacement('open', () => {})).not.toBeNull()
})

it('withdraws the offer to undo after a while', () => {
  // This has to come before `offerUndo`, whose timeout would otherwise run on the real clock.
  vi.useFakeTimers()
  const guard = useBoardGuardStore()
  guard.offerUndo('New game started', () => {})
  // Exactly `UNDO_MS`: the offer is gone at 6000 ms, not just after it.
  vi.advanceTimersByTime(6000)
  expect(guard.undo).toBeNull()
  vi.useRealTimers()
})
