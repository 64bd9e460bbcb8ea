import { onBeforeUnmount, onDeactivated, onMounted, watch } from 'vue'
import type { GameState } from '../game/useGameState'
import { createSaveTimer } from './createSaveTimer'
import { POINTER_KEY, TREE_KEY } from './savedBoard'

/** Scores come without end while the engine thinks; saving them is no hurry. */
const SCORES_DELAY_MS = 10_000

export interface LocalSaveOptions {
  state: GameState
  isAnimating: () => boolean
  /** The board holds more than moves that were tried out. */
  hasEdits: () => boolean
  /** Scores that haven't reached the tree yet are to be saved too. */
  applyPendingScoreWrites: () => void
}

/** Keeps the game on this device, so that it is there again whatever ends the page. */
export function useLocalSave({
  state,
  isAnimating,
  hasEdits,
  applyPendingScoreWrites,
}: LocalSaveOptions) {
  const { game } = state
  const timer = createSaveTimer({ write, isBusy: isAnimating })
  let treeChanged = false
  let scoresTimer: ReturnType<typeof setTimeout> | undefined
  let warned = false

  watch(state.scoreRevision, () => {
    treeChanged = true
    scoresTimer ??= setTimeout(saveScores, SCORES_DELAY_MS)
  })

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
    clearTimeout(scoresTimer)
    scoresTimer = undefined
    try {
      if (treeChanged) writeTree()
      localStorage.setItem(POINTER_KEY, game.serializeMoveTreePtr())
    } catch (error) {
      warnLocalSaveFailed(error)
    }
  }

  function writeTree(): void {
    applyPendingScoreWrites()
    const stored = { ...game.serializeMoveTreeParts(), boardEdited: hasEdits() }
    localStorage.setItem(TREE_KEY, JSON.stringify(stored))
    treeChanged = false
  }

  /** Once: it would come with every move. */
  function warnLocalSaveFailed(error: unknown): void {
    if (!warned)
      console.warn('[game] The device keeps nothing, the game lives in memory only', error)
    warned = true
  }

  return { saveGameState, saveMoveTreePtr, flushLocalSave }
}
