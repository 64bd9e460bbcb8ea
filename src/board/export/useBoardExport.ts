import { watch } from 'vue'
import type { BoardArray, MoveCord } from '@/core/types'
import { type BoardStage, FULL_SCALE } from '../drawing/boardStage'
import type { BoardScene } from '../drawing/drawBoard'
import { exportBoardImage } from './exportBoardImage'
import { drawGifFrame } from './gifFrame'

export interface ExportedBoard {
  /** Null while the board isn't drawn. */
  scene(): BoardScene | null
  /** The turning mark of the last move. */
  marker(): HTMLElement | null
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
      const scene = board.scene()
      if (!scene) throw new Error('The board is not drawn yet')
      return exportBoardImage(scene, board.marker())
    },
    /** Draws one position of an animated game in the look of this board. */
    async drawGifBoard(
      canvas: HTMLCanvasElement,
      pen: CanvasRenderingContext2D,
      position: BoardArray,
      move: MoveCord | null = null,
      scale = FULL_SCALE,
    ): Promise<void> {
      await untilMet(() => board.stage().images.has('board_plain'))
      const arrowHeadAngle = board.arrowHeadAngle()
      drawGifFrame(canvas, pen, board.stage(), { board: position, move, arrowHeadAngle, scale })
    },
  }
}
