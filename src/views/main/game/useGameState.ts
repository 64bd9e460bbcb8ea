import { computed, markRaw, ref, shallowRef } from 'vue'
import { type MoveEntry, moveIdOf, START_MOVE_ID } from '@/analysis/moveEntry'
import type { MoveVariant } from '@/board/boardMarks'
import type { ScoreInfo } from '@/core/evaluation/score'
import type { MoveObject } from '@/core/game/moveList'
import type { BoardView } from '@/core/game/storedGame'
import { Xiangqi } from '@/core/game/xiangqi'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { i18n } from '@/locales'
import { listEntries } from './moveEntries'

export type GameState = ReturnType<typeof useGameState>

/** The position before the first move, as lists and graph show it. */
export interface StartScore {
  moveId: typeof START_MOVE_ID
  fen: string
  scoreInfo: ScoreInfo | null
}

/**
 * The game on the board, and what the screen's panels read of it. The game itself isn't reactive: if you derive
 * something from it, watch `revision`.
 */
export function useGameState() {
  const game = markRaw(new Xiangqi())
  game.language = i18n.global.locale.value
  const revision = ref(0)
  /** Raised with every score in the tree, and with whatever else is stored beside moves and notes. */
  const scoreRevision = ref(0)
  /** Raised only with what an analysis found that somebody asked for. */
  const findings = ref(0)
  /** Raised with every move that is played, not with steps through the game. */
  const playedMoves = ref(0)
  const flipBoard = ref(false)
  const flipHorizontal = ref(false)
  const moveComment = ref('')
  /** Raised with every change of a note. */
  const noteRevision = ref(0)
  /** The same list for as long as nothing of it has changed: steps through the game leave it alone. */
  const movePairList = shallowRef<readonly MoveEntry[]>([])
  let listedIn = game.language
  const startScore = shallowRef(readStartScore())

  const lastMove = ofGame(() => (game.moveTree.parent ? game.lastMove : null))
  /** The position as the engine takes it, with the moves that may repeat. */
  const fenWithMove = ofGame(() => game.getFenWithMove())
  const currentMoveId = ofGame(() => moveIdOf(game.moveTree))
  /** In the user's language; empty before the first move. */
  const currentMoveName = computed(() => {
    const isCurrent = ({ moveId }: MoveEntry) => moveId === currentMoveId.value
    return movePairList.value.find(isCurrent)?.chn_move_name ?? ''
  })
  const currentMoveClassification = ofGame(
    () => game.moveTree.specialReview?.kind ?? game.moveTree.classification,
  )
  const moveVariants = ofGame((): MoveVariant[] =>
    game.moveTree.next.map(({ moveCord }, index) => ({ moveCord, index: index + 1 })),
  )

  game.onMoveTreeChange = (_current, isNewMove) => {
    if (isNewMove) playedMoves.value += 1
    onMoveTreeChange()
  }
  onMoveTreeChange()

  /** A value that is read again whenever the game has changed. */
  function ofGame<T>(read: () => T) {
    return computed(() => {
      void revision.value
      return read()
    })
  }

  /** A value that is read again after analyses and notes, too, which come between the moves. */
  function ofTree<T>(read: () => T) {
    return computed(() => {
      void revision.value
      void scoreRevision.value
      void noteRevision.value
      void movePairList.value
      return read()
    })
  }

  /** Runs by itself after every step and move; call it after changing nodes directly. */
  function onMoveTreeChange(): void {
    flipBoard.value = game.boardView.flipBoard
    flipHorizontal.value = game.boardView.flipHorizontal
    moveComment.value = game.moveTree.comment
    const known = game.language === listedIn ? movePairList.value : []
    listedIn = game.language
    movePairList.value = listEntries(game.moveTree, game.language, known)
    followStartScore()
    revision.value += 1
  }

  function followStartScore(): void {
    const start = readStartScore()
    const { fen, scoreInfo } = startScore.value
    if (start.fen !== fen || start.scoreInfo !== scoreInfo) startScore.value = start
  }

  function readStartScore(): StartScore {
    const root = game.moveTree.getRoot()
    return { moveId: START_MOVE_ID, fen: root.getFen() ?? '', scoreInfo: root.scoreInfo }
  }

  function getNodeByMoveId(moveId: string): MoveTreeNode | null {
    if (!moveId) return null
    if (moveId === currentMoveId.value) return game.moveTree
    const root = game.moveTree.getRoot()
    return moveId === START_MOVE_ID ? root : root.findNodeByMoveId(root, moveId)
  }

  /** Shows a score that was written to the tree. */
  function updateMovePairScoreInfo(moveId: string, scoreInfo: ScoreInfo): void {
    if (moveId === START_MOVE_ID) startScore.value = { ...startScore.value, scoreInfo }
    const index = movePairList.value.findIndex((entry) => entry.moveId === moveId)
    if (index >= 0) replaceEntry(index, { scoreInfo })
    scoreRevision.value += 1
  }

  /** An analysis that somebody asked for has found something. */
  function noteFindings(): void {
    scoreRevision.value += 1
    findings.value += 1
  }

  /** Of the current move, or of another one that the note was begun for. */
  function setMoveComment(text: string, moveId = currentMoveId.value): void {
    const node = getNodeByMoveId(moveId)
    if (!node) return
    node.comment = text
    moveComment.value = game.moveTree.comment
    const index = movePairList.value.findIndex((entry) => entry.moveId === moveId)
    if (index >= 0) replaceEntry(index, { comment: text })
    noteRevision.value += 1
  }

  function replaceEntry(index: number, change: Partial<MoveObject>): void {
    const entry = { ...movePairList.value[index], ...change }
    movePairList.value = movePairList.value.with(index, entry)
  }

  /** Turns the board. The game is saved as it is turned. */
  function setBoardView(view: Partial<BoardView>): void {
    const before = game.boardView
    game.boardView = { ...before, ...view }
    flipBoard.value = game.boardView.flipBoard
    flipHorizontal.value = game.boardView.flipHorizontal
    const isTurned =
      flipBoard.value !== before.flipBoard || flipHorizontal.value !== before.flipHorizontal
    if (isTurned) scoreRevision.value += 1
  }

  return {
    game,
    revision,
    scoreRevision,
    findings,
    playedMoves,
    flipBoard,
    flipHorizontal,
    lastMove,
    movePairList,
    startScore,
    moveVariants,
    fenWithMove,
    currentMoveId,
    currentMoveName,
    currentMoveClassification,
    moveComment,
    noteRevision,
    ofTree,
    onMoveTreeChange,
    getNodeByMoveId,
    updateMovePairScoreInfo,
    noteFindings,
    setMoveComment,
    setBoardView,
  }
}
