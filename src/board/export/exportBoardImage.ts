import { releaseCanvas } from '../imagePixels'
import { drawMarkerSnapshot } from './markerSnapshot'

/** The canvases that lie over each other, and the turning mark between the last two, when there is one. */
export interface ShownBoard {
  background: HTMLCanvasElement
  pieces: HTMLCanvasElement
  marker: HTMLElement | null
  overlay: HTMLCanvasElement
}

/** A PNG of what the user sees. */
export async function exportBoardImage(board: ShownBoard): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = board.pieces.width
  canvas.height = board.pieces.height
  try {
    const pen = canvas.getContext('2d')
    if (!pen) throw new Error('The page has no canvas to draw the board on')
    pen.drawImage(board.background, 0, 0)
    pen.drawImage(board.pieces, 0, 0)
    if (board.marker) await drawMarkerSnapshot(pen, board.marker, canvas.width, canvas.height)
    pen.drawImage(board.overlay, 0, 0)
    return await encodePng(canvas)
  } finally {
    releaseCanvas(canvas)
  }
}

function encodePng(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((image) => {
      if (image) resolve(image)
      else reject(new Error('The export of the board failed'))
    }, 'image/png')
  })
}
