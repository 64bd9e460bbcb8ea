import { nextTick, onBeforeUnmount, onDeactivated, onMounted, watch } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import { dropCopies, isKeptAtStake } from '@/services/keptBoards'
import type { GameState } from '../game/useGameState'
import type { CloudRecord } from '../record/useCloudRecord'
import type { ReadonlyRecord, RecordIdentity } from '../record/useRecordIdentity'
import { getContentForCloud } from '../record/recordContent'
import { createSaveTimer } from './createSaveTimer'
import { describeBoard, writeSavedBoard } from './savedBoard'
import { keepTriedMoves, readTriedMoves } from './triedMoves'
import type { KeptBoard } from './useKeptBoard'
import type { GameMark, LastKept } from './useLastKept'

const PAUSE_MS = 1000
const MAX_DELAY_MS = 5000

/** Scores come without end while the engine thinks; saving them is no hurry. A full device may have room again by then. */
const LATER_MS = 10_000

export interface GameKeeperOptions {
  state: GameState
  identity: RecordIdentity
  lastKept: LastKept
  keep: KeptBoard['keep']
  /** Somebody would miss what is on the board. */
  isAtStake: () => boolean
  record: Pick<CloudRecord, 'writeTreeParts' | 'persistCloudRecord' | 'saveSoon'>
  isAnimating: () => boolean
  /** Scores that haven't reached the tree yet are to be saved too. */
  applyPendingScoreWrites: () => void
}

/**
 * Keeps the game on this device, so that it is there again whatever ends the page, and has its record
 * follow. Nobody tells it of changes: it watches the game.
 */
export function useGameKeeper(options: GameKeeperOptions) {
  const { state, identity, lastKept, keep, record, isAnimating, applyPendingScoreWrites } = options
  const { currentRecordId, readonlyRecord, draftRecordMeta, ownerId } = identity
  const timer = createSaveTimer({
    write,
    isBusy: isAnimating,
    pauseMs: PAUSE_MS,
    maxDelayMs: MAX_DELAY_MS,
  })
  /** The game as the device has it. A step through it leaves its text as it is. */
  let written: { mark: GameMark; parts: MoveTreeParts } | null = null
  let laterTimer: ReturnType<typeof setTimeout> | undefined
  let warned = false
  /** Somebody else's game that is kept nevertheless. */
  let triedOn: ReadonlyRecord | null = null
  let hasTriedMoves = readTriedMoves() !== null

  const { revision, noteRevision, flipBoard, flipHorizontal, findings, scoreRevision } = state
  const followed = [revision, noteRevision, flipBoard, flipHorizontal, findings]
  watch(followed, timer.schedule, { flush: 'sync' })
  watch(scoreRevision, scheduleLater, { flush: 'sync' })
  // The text begins with the line that the arrow keys follow.
  watch(state.movePairList, () => (written = null), { flush: 'sync' })
  /** Where no record knows it, the text says how the game began, too. */
  const beginning = () => currentRecordId.value === null && lastKept.kept.value.tree
  // Another game may have the same moves, but not what was found of them.
  const beside = [lastKept.root, currentRecordId, readonlyRecord, draftRecordMeta, beginning]
  watch(beside, writeAnew, { flush: 'sync' })
  watch(lastKept.root, tellWhatIsGivenUp, { flush: 'sync' })
  watch(ownerId, () => lastKept.isEmpty.value || writeAnew(), { flush: 'sync' })

  onMounted(() => {
    window.addEventListener('pagehide', flushLocalSave)
    document.addEventListener('visibilitychange', flushWhenHidden)
  })
  onDeactivated(flushLocalSave)
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', flushLocalSave)
    document.removeEventListener('visibilitychange', flushWhenHidden)
    flushLocalSave()
    clearTimeout(laterTimer)
  })

  function writeAnew(): void {
    written = null
    timer.schedule()
  }

  /** Another tab that still has the last game answers for it. It may be closed before the next write. */
  function tellWhatIsGivenUp(): void {
    if (!isKeptAtStake()) return
    dropCopies()
    void nextTick(flushLocalSave)
  }

  function scheduleLater(): void {
    laterTimer ??= setTimeout(() => {
      laterTimer = undefined
      timer.schedule()
    }, LATER_MS)
  }

  function flushLocalSave(): void {
    if (laterTimer !== undefined) timer.schedule()
    timer.flush()
  }

  function flushWhenHidden(): void {
    if (document.visibilityState === 'hidden') flushLocalSave()
  }

  function write(): void {
    applyPendingScoreWrites()
    clearTimeout(laterTimer)
    laterTimer = undefined
    const isKept = isToBeKept()
    followTriedMoves(isKept ? null : readonlyRecord.value)
    if (!isKept) return
    const known = written && lastKept.isNow(written.mark) ? written : null
    const { mark, parts } = known ?? { mark: lastKept.markGame(), parts: record.writeTreeParts() }
    // First: a copy that has no room makes some.
    const homeless = record.persistCloudRecord(parts)
    const draft = identity.describeDraft()
    const marks = describeBoard(currentRecordId.value, draft, lastKept, ownerId.value)
    const tree = known && !homeless ? null : { ...parts, ...marks, record: homeless }
    const hasGame = writeSavedBoard(state.game, tree, keep)
    written = hasGame ? { mark, parts } : known
    if (!hasGame) {
      warnLocalSaveFailed()
      scheduleLater()
    }
    if (!known) record.saveSoon()
  }

  /** Behind somebody else's game the device goes on keeping the own one, until much was played or noted there. */
  function isToBeKept(): boolean {
    const shared = readonlyRecord.value
    if (shared && options.isAtStake()) triedOn = shared
    return shared === null || shared === triedOn
  }

  function followTriedMoves(shared: ReadonlyRecord | null): void {
    const tried = lastKept.change.value === 'same' ? null : shared
    if (tried || hasTriedMoves) {
      keepTriedMoves(tried && { id: tried.id, content: getContentForCloud(state.game) })
    }
    hasTriedMoves = tried !== null
  }

  /** Once: it would come with every move. */
  function warnLocalSaveFailed(): void {
    if (!warned) console.warn('[game] The device keeps nothing, the game lives in memory only')
    warned = true
  }

  return { flushLocalSave }
}
