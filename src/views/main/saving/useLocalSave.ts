import { onBeforeUnmount, onDeactivated, onMounted, watch } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import { POINTER_KEY, TREE_KEY } from '@/services/keptBoards'
import type { GameState } from '../game/useGameState'
import { createSaveTimer } from './createSaveTimer'
import type { BoardMarks } from './savedBoard'
import type { KeptBoard } from './useKeptBoard'

const PAUSE_MS = 1000
const MAX_DELAY_MS = 5000

/** Scores come without end while the engine thinks; saving them is no hurry. */
const SCORES_DELAY_MS = 10_000

/** What the device needs to know of the record on the board, and tells it. */
export interface SavedRecord {
  /** Null without one. */
  getId: () => string | null
  /** Somebody else's game: the device goes on keeping the own one. */
  isReadonly: () => boolean
  writeTreeParts: () => MoveTreeParts
  /** The device has all changes of it. */
  saveSoon: () => void
  /** Renews the copy of it; answers false when that has no room. */
  persist: (parts: MoveTreeParts) => boolean
}

export interface LocalSaveOptions {
  state: GameState
  keep: KeptBoard['keep']
  record: SavedRecord
  isAnimating: () => boolean
  /** What is known of the game besides its moves. */
  describeBoard: () => BoardMarks
  /** Scores that haven't reached the tree yet are to be saved too. */
  applyPendingScoreWrites: () => void
}

/** Keeps the game on this device, so that it is there again whatever ends the page. */
export function useLocalSave(options: LocalSaveOptions) {
  const { state, keep, record, isAnimating, describeBoard, applyPendingScoreWrites } = options
  const { game } = state
  /** As it was written last. A step through the game leaves it as it is. */
  let parts: MoveTreeParts | null = null
  const timer = createSaveTimer({
    write,
    isBusy: isAnimating,
    pauseMs: PAUSE_MS,
    maxDelayMs: MAX_DELAY_MS,
  })
  let treeChanged = false
  /** The record that changed. When it is written, another one may be on the board. */
  let changed: { id: string | null } | null = null
  let scoresTimer: ReturnType<typeof setTimeout> | undefined
  let warned = false

  watch(
    state.scoreRevision,
    () => {
      noteChange()
      scoresTimer ??= setTimeout(saveScores, SCORES_DELAY_MS)
    },
    { flush: 'sync' },
  )

  onMounted(() => {
    window.addEventListener('pagehide', flushLocalSave)
    document.addEventListener('visibilitychange', flushWhenHidden)
  })
  onDeactivated(flushLocalSave)
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', flushLocalSave)
    document.removeEventListener('visibilitychange', flushWhenHidden)
    flushLocalSave()
  })

  /** The game itself changed: its moves, notes, scores or the way the board is turned. */
  function saveGameState(): void {
    noteChange()
    timer.schedule()
  }

  function noteChange(): void {
    treeChanged = true
    changed = { id: record.getId() }
  }

  /** Another game has come, as it is kept elsewhere. */
  function saveOpenedGame(): void {
    treeChanged = true
    timer.schedule()
  }

  /** Only another position of the game is shown. */
  function saveMoveTreePtr(): void {
    timer.schedule()
  }

  function saveScores(): void {
    scoresTimer = undefined
    timer.schedule()
  }

  function flushLocalSave(): void {
    if (scoresTimer !== undefined) timer.schedule()
    timer.flush()
  }

  function flushWhenHidden(): void {
    if (document.visibilityState === 'hidden') flushLocalSave()
  }

  function write(): void {
    applyPendingScoreWrites()
    clearTimeout(scoresTimer)
    scoresTimer = undefined
    if (record.isReadonly()) return
    if (treeChanged || !parts) parts = record.writeTreeParts()
    if (changed?.id && changed.id === record.getId()) record.saveSoon()
    changed = null
    // First: a copy that has no room makes some.
    const hasRecord = record.persist(parts)
    const hasGame = keep({
      ...(treeChanged && { [TREE_KEY]: boardText(parts) }),
      [POINTER_KEY]: game.serializeMoveTreePtr(),
    })
    if (hasGame) treeChanged = false
    if (!hasRecord || !hasGame) warnLocalSaveFailed()
  }

  /** Older browsers can't write the beginning of a game that is thousands of moves deep. The game goes first. */
  function boardText(tree: MoveTreeParts): string {
    try {
      return JSON.stringify({ ...tree, ...describeBoard() })
    } catch {
      return JSON.stringify(tree)
    }
  }

  /** Once: it would come with every move. */
  function warnLocalSaveFailed(): void {
    if (!warned) console.warn('[game] The device keeps nothing, the game lives in memory only')
    warned = true
  }

  return { saveGameState, saveOpenedGame, saveMoveTreePtr, flushLocalSave }
}
