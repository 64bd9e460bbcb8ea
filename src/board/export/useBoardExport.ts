import { watch } from 'vue'
import type { BoardArray, MoveCord } from '@/core/types'
import { type BoardStage, RENDER_SCALE } from '../drawing/boardStage'
import { exportBoardImage, type ShownBoard } from './exportBoardImage'
import { drawGifFrame } from './gifFrame'

export interface ExportedBoard {
  /** Null while the board isn't drawn. */
  shown(): ShownBoard | null
  inFullDetail(capture: () => Promise<Blob>): Promise<Blob>
  stage(): BoardStage
  arrowHeadAngle(): number
}

/** A board can be played on before the last of its pictures has come. */
function untilMet(isMet: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const stop = watch(
      isMet,
      (met) => {
        if (!met) return
        resolve()
        void Promise.resolve().then(() => stop())
      },
      { immediate: true },
    )
  })
}

/** The board as pictures for other places. */
export function useBoardExport(board: ExportedBoard) {
  return {
    /** A PNG of what is shown. */
    async exportImage(): Promise<Blob> {
      const shown = board.shown()
      if (!shown) throw new Error('The board is not drawn yet')
      return board.inFullDetail(() => exportBoardImage(shown))
    },
    /** Draws one position of an animated game in the look of this board. */
    async drawGifBoard(
      canvas: HTMLCanvasElement,
      pen: CanvasRenderingContext2D,
      position: BoardArray,
      move: MoveCord | null = null,
      scale = RENDER_SCALE,
    ): Promise<void> {
      await untilMet(() => board.stage().images.has('board_plain'))
      const arrowHeadAngle = board.arrowHeadAngle()
      drawGifFrame(canvas, pen, board.stage(), { board: position, move, arrowHeadAngle, scale })
    },
  }
}
