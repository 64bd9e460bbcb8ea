import { ref, shallowRef, watch } from 'vue'
import type ChessBoard from '@/board/ChessBoard.vue'
import { idleMoment } from '@/board/idleMoment'
import type { BoardSound } from '@/board/sounds/boardSound'
import type { VisibleBoard } from '@/board/useBoardLook'
import type { Point } from '@/core/types'
import { announceFirstScreen, clearStartPage } from '@/services/firstScreen'
import { useSettingsStore } from '@/stores/settings'
import { painted } from '@/ui/painted'
import type { GameState } from '../game/useGameState'

/** A page that nobody sees moves no pieces. */
const LONGEST_MOTION_MS = 1000

/** The drawn board. It follows the game by itself. */
export function useBoardView(state: GameState) {
  const { uiSettings } = useSettingsStore()
  const chessBoard = shallowRef<InstanceType<typeof ChessBoard> | null>(null)
  /** Null before the board is drawn. */
  const boardVisible = shallowRef<VisibleBoard | null>(null)
  /** The position that is being set up in the game's place. */
  const draftFen = ref<string | null>(null)
  let shownFen = ''
  const resourceReady = ref(false)
  /** Pictures didn't come, so that there is less to see than there should be. */
  const boardIncomplete = ref(false)
  /** Everything around the board is there as well, and the page has time for what nobody misses before. */
  const isSettled = ref(false)
  let rest: Promise<void> | null = null
  const picturesReady = new Promise((resolve) => watch(resourceReady, resolve, { once: true }))

  watch([chessBoard, state.revision], ([board], [before]) => {
    const fen = draftFen.value ?? state.game.getFen()
    // An analysis changes the tree alone, and must not put down the piece that the user has just picked up.
    if (board !== before || fen !== shownFen) showOnBoard(fen)
  })
  watch(
    () => [uiSettings.boardSkin, uiSettings.pieceSkin],
    () => (resourceReady.value = false),
  )

  /** Resolves once it is on the screen. While its pictures are on their way there is time for others, too. */
  async function firstFrame(): Promise<void> {
    await Promise.race([picturesReady, idleMoment()])
    clearStartPage()
    await painted()
  }

  async function settle(): Promise<void> {
    await picturesReady
    await idleMoment()
    isSettled.value = true
    announceFirstScreen()
  }

  /**
   * Resolves once no piece is on its way, since what can wait would make it falter. It is the same moment for all who
   * wait, in the order in which they came.
   */
  function standing(): Promise<void> {
    rest ??= endOfMotion().finally(() => (rest = null))
    return rest
  }

  async function endOfMotion(): Promise<void> {
    const board = chessBoard.value
    if (!board?.isAnimating()) return
    await new Promise((resolve) => {
      setTimeout(resolve, LONGEST_MOTION_MS)
      void board.standing().then(resolve)
    })
  }

  function bindChessBoard(board: InstanceType<typeof ChessBoard> | null): void {
    chessBoard.value = board
  }

  function showOnBoard(fen: string): void {
    chessBoard.value?.setFen(fen)
    shownFen = fen
  }

  function playMoveSounds(kinds: readonly BoardSound[]): void {
    if (uiSettings.playSound && kinds.length > 0) chessBoard.value?.playSound(kinds)
  }

  function shownBoard(): InstanceType<typeof ChessBoard> {
    if (!chessBoard.value) throw new Error('No board is shown')
    return chessBoard.value
  }

  return {
    boardVisible,
    draftFen,
    resourceReady,
    boardIncomplete,
    firstFrame,
    isSettled,
    settle,
    bindChessBoard,
    showOnBoard,
    playMoveSounds,
    exportImage: async () => shownBoard().exportImage(),
    drawGifBoard: (...frame: Parameters<InstanceType<typeof ChessBoard>['drawGifBoard']>) =>
      shownBoard().drawGifBoard(...frame),
    squareClientRect: (square: Point) => chessBoard.value?.squareClientRect(square) ?? null,
    standing,
    isAnimating: () => chessBoard.value?.isAnimating() ?? false,
  }
}
