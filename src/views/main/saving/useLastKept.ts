import { computed, shallowRef, watch } from 'vue'
import { START_FEN } from '@/core/board/position'
import {
  changeSince,
  snapshotTree,
  type TreeChange,
  type TreeSnapshot,
} from '@/core/tree/treeSnapshot'
import { walkPreOrder } from '@/core/tree/treeWalk'
import type { GameState } from '../game/useGameState'

export type LastKept = ReturnType<typeof useLastKept>

/** A game at some moment. What the engine has found by then is only counted. */
export interface GameMark {
  tree: TreeSnapshot
  scores: number
  findings: number
}

/** A position that was set up by hand differs from it before the first move. */
export const NO_GAME: TreeSnapshot = { move: '', comment: '', fen: START_FEN, next: [] }

/**
 * The game on the board as it is kept, in a record, a file or a list, or as it began here. Whoever asks
 * whether something has changed asks this.
 */
export function useLastKept(state: GameState, opened?: TreeSnapshot) {
  const { game, scoreRevision, findings } = state
  const root = state.ofTree(() => game.moveTree.getRoot())
  const kept = shallowRef(markGame(opened))
  const change = state.ofTree((): TreeChange => changeSince(kept.value.tree, root.value))
  const isEmpty = state.ofTree(() => changeSince(NO_GAME, root.value) === 'same')
  const hasNewScores = computed(() => scoreRevision.value !== kept.value.scores)
  /** Of an analysis that somebody asked for. */
  const hasNewFindings = computed(() => findings.value !== kept.value.findings)

  let unwanted: TreeSnapshot | null = null

  // Another game begins as it comes.
  watch(
    root,
    () => {
      keep()
      unwanted = null
    },
    { flush: 'sync' },
  )

  function markGame(tree = snapshotTree(game.moveTree.getRoot())): GameMark {
    return { tree, scores: scoreRevision.value, findings: findings.value }
  }

  /** The game is kept as it is now, or was then. */
  function keep(mark = markGame()): void {
    kept.value = mark
  }

  function isNow({ tree, scores }: GameMark): boolean {
    return scores === scoreRevision.value && changeSince(tree, root.value) === 'same'
  }

  /** Nobody is asked again about a game that they don't want, unless they go on with it. */
  function giveUp(): void {
    unwanted = snapshotTree(root.value)
  }

  const isGivenUp = () => unwanted !== null && changeSince(unwanted, root.value) === 'same'

  function countNewMoves(): number {
    return root.value.countNodes() - [...walkPreOrder(kept.value.tree)].length
  }

  return {
    root,
    kept,
    change,
    isEmpty,
    hasNewScores,
    hasNewFindings,
    markGame,
    isNow,
    keep,
    giveUp,
    isGivenUp,
    keepNothing: () => keep(markGame(NO_GAME)),
    countNewMoves,
  }
}
