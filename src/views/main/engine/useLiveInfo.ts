import { storeToRefs } from 'pinia'
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { moveIdOf } from '@/analysis/moveEntry'
import { createThrottle } from '@/analysis/thinking/createThrottle'
import { createLiveInfoBuffer } from '@/analysis/thinking/liveInfoBuffer'
import type { ThinkingDetailRow, ThinkingGroup } from '@/analysis/thinking/thinkingDetail'
import type { HintMoves } from '@/board/boardMarks'
import { uciMoveToMoveCord } from '@/core/board/moves'
import { classifyAround } from '@/core/evaluation/classifyMoveTree'
import { engineMoveFromInfo } from '@/core/evaluation/engineInfo'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { useEngineStore } from '@/engine/engineStore'
import type { SearchJob } from '@/engine/host/searchJob'
import type { UciInfo } from '@/engine/output/uciInfo'
import { useSettingsStore } from '@/stores/settings'
import type { GameState } from '../game/useGameState'
import { createScoreWrites } from './createScoreWrites'
import { type LiveLine, createLiveLine, toThinkingRow } from './liveLine'
import { addGroup, addLines } from './thinkingGroups'

/** A score hardly changes any more from here on, and with it the mark of the move that led to the position. */
const STEADY_DEPTH = 12

export type LiveInfo = ReturnType<typeof useLiveInfo>

export interface LiveInfoOptions {
  state: GameState
  /** Resolves once no piece is on its way, which would falter. */
  standing: () => Promise<void>
}

/** What the engine says about the position on the board while it thinks. */
export function useLiveInfo({ state, standing }: LiveInfoOptions) {
  const { game } = state
  const { engineSettings } = useSettingsStore()
  const engine = useEngineStore()
  const { owner, scoreType } = storeToRefs(engine)
  onScopeDispose(engine.onInfo(onEngineInfo))
  onScopeDispose(engine.onBestmove(() => void standing().then(classifyScored)))

  /** Newest group first. */
  const thinkingDetail = shallowRef<readonly ThinkingGroup[]>([])
  /** The newest state of each line. */
  const lines = shallowRef<readonly LiveLine[]>([])
  /** By the number of the engine's line, from 1, as the two below. */
  const bestmoveHint = computed(() => hintsOf(({ moves }) => moves[0]))
  const ponderHint = computed(() => hintsOf(({ ponderMove }) => ponderMove))
  /** From the view of the side to move. */
  const liveMultiPvScores = computed(() => byLine(({ info }) => engineMoveFromInfo(info)))

  const buffer = createLiveInfoBuffer<LiveLine>()
  const throttle = createThrottle({ flush: () => void standing().then(flushLiveInfo) })
  onScopeDispose(throttle.cancel)

  const scoreWrites = createScoreWrites({
    getScoreType: () => scoreType.value,
    onWritten(node, scoreInfo) {
      // Another game may be on the board by now, with a start position of its own.
      if (node.getRoot() !== game.moveTree.getRoot()) return
      scored.add(node)
      state.updateMovePairScoreInfo(moveIdOf(node), scoreInfo)
    },
  })
  /** Positions with a score that no class of a move has heard of yet. */
  const scored = new Set<MoveTreeNode>()
  /** The position whose move got its mark while the search went on. */
  let marked: MoveTreeNode | null = null

  // At once, or the board would be drawn with the arrows of another position, and then again.
  watch(state.revision, clearPassedHint, { flush: 'sync' })
  watch(state.revision, () => void standing().then(classifyScored))

  function clearPassedHint(): void {
    if (lines.value.length > 0 && !isOnBoard(lines.value[0])) clearHint()
  }

  /** Shows the mark of a move while the user still looks at it; earlier it would flicker. */
  function markCurrentMove(): void {
    const { moveTree } = game
    if (moveTree === marked || (moveTree.scoreInfo?.depth ?? 0) < STEADY_DEPTH) return
    marked = moveTree
    classifyScored()
  }

  /** The last word on a move, when the search has ended or the position is left. */
  function classifyScored(): void {
    scoreWrites.apply()
    if (scored.size === 0) return
    const nodes = [...scored]
    scored.clear()
    const root = game.moveTree.getRoot()
    const known = nodes.filter((node) => node.getRoot() === root)
    for (const node of known) classifyAround(node)
    if (known.length > 0) state.onMoveTreeChange()
  }

  function byLine<T>(read: (line: LiveLine) => T | null): Readonly<Record<string, T>> {
    const known: Record<string, T> = {}
    for (const line of lines.value) {
      const value = read(line)
      if (value !== null) known[line.multipv] = value
    }
    return known
  }

  function hintsOf(readMove: (line: LiveLine) => string | null): HintMoves {
    return byLine((line) => {
      const move = readMove(line)
      return move === null ? null : uciMoveToMoveCord(move)
    })
  }

  function isOnBoard({ fen }: LiveLine): boolean {
    return fen === state.fenWithMove.value
  }

  function onEngineInfo(_kind: 'info', info: UciInfo, job?: SearchJob): void {
    if (!job || !info.pv || owner.value !== null) return
    const { fen, searchMoves } = job.request
    const { multipv = 1 } = info
    // Without the banned moves the best line doesn't tell what the position is worth.
    if (multipv === 1 && !searchMoves?.length) queueScore(job, info)
    if (fen !== state.fenWithMove.value) return

    const key = `${job.id}|${fen}`
    if (key !== buffer.key) flushLiveInfoNow()
    const isFlipped = game.boardView.flipBoard
    const line = createLiveLine(info, fen, isFlipped, buffer.latestOf(multipv))
    buffer.push(key, multipv, line)
    throttle.schedule()
  }

  function queueScore({ targetMoveId, request }: SearchJob, info: UciInfo): void {
    const node = state.getNodeByMoveId(targetMoveId ?? '')
    if (node && fenOf(node) === request.fen) scoreWrites.queue(node, info)
  }

  function fenOf(node: MoveTreeNode): string {
    return node === game.moveTree ? state.fenWithMove.value : game.getFenWithMoveByNode(node)
  }

  function flushLiveInfo(): void {
    scoreWrites.apply()
    markCurrentMove()
    const batch = buffer.take()
    if (!batch) return
    const { newGroup, rows } = batch
    if (!isOnBoard(rows[0])) {
      buffer.reset()
      return
    }
    const others = newGroup ? [] : lines.value.filter((line) => !rows.some(isSameLineAs(line)))
    lines.value = [...others, ...rows]
    const isAmongOthers = engineSettings.MultiPV > 1
    const shown = rows.map((line) => (line.row ??= toThinkingRow(line, game, isAmongOthers)))
    thinkingDetail.value = (newGroup ? addGroup : addLines)(thinkingDetail.value, shown)
  }

  /** Puts what is waiting on the screen, without the usual pause. */
  function flushLiveInfoNow(): void {
    throttle.cancel()
    flushLiveInfo()
  }

  /** Drops what is waiting for the screen; scores still reach the tree. */
  function discardLiveInfo(): void {
    scoreWrites.apply()
    buffer.reset()
    throttle.cancel()
  }

  /** Takes the engine's arrows and scores off the screen. */
  function clearHint(): void {
    discardLiveInfo()
    if (lines.value.length > 0) lines.value = []
  }

  /** Forgets the list of what the engine thought as well. */
  function clearThinking(): void {
    clearHint()
    thinkingDetail.value = []
  }

  /** Puts a move that wasn't searched on top of the list. */
  function showThinkingRow(row: ThinkingDetailRow): void {
    thinkingDetail.value = addGroup(thinkingDetail.value, [row])
  }

  return {
    thinkingDetail,
    bestmoveHint,
    ponderHint,
    liveMultiPvScores,
    flushLiveInfoNow,
    discardLiveInfo,
    clearHint,
    clearThinking,
    showThinkingRow,
    /** Writes waiting scores to the tree. */
    applyPendingScoreWrites: scoreWrites.apply,
  }
}

function isSameLineAs({ multipv }: LiveLine): (other: LiveLine) => boolean {
  return (other) => other.multipv === multipv
}
