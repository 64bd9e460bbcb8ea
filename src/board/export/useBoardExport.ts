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
    drawGifBoard(
      canvas: HTMLCanvasElement,
      pen: CanvasRenderingContext2D,
      position: BoardArray,
      move: MoveCord | null = null,
      scale = RENDER_SCALE,
    ): void {
      const arrowHeadAngle = board.arrowHeadAngle()
      drawGifFrame(canvas, pen, board.stage(), { board: position, move, arrowHeadAngle, scale })
    },
  }
}
