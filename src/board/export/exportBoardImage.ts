/*
 * Paints a board scene onto a canvas of its own, layer by layer from the bottom up, and turns the
 * result into a PNG blob.
 */
import { EDIT_IMAGE_HEIGHT } from '../boardSize'
import { FULL_SCALE, startLayer } from '../drawing/boardStage'
import { type BoardScene, paintBackground, paintPieces } from '../drawing/drawBoard'
import { drawOverlay } from '../drawing/drawOverlay'
import { drawTray } from '../editing/drawTray'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../geometry'
import { releaseCanvas } from '../imagePixels'
import { drawMarkerSnapshot } from './markerSnapshot'

/** A PNG of what the user sees. `marker` is the turning mark of the last move, when there is one. */
export async function exportBoardImage(
  scene: BoardScene,
  marker: HTMLElement | null,
): Promise<Blob> {
  const height = scene.tray ? EDIT_IMAGE_HEIGHT : REFERENCE_BOARD_HEIGHT
  const canvas = document.createElement('canvas')
  canvas.width = REFERENCE_BOARD_WIDTH * FULL_SCALE
  canvas.height = height * FULL_SCALE
  try {
    const pen = canvas.getContext('2d')
    if (!pen) throw new Error('The page has no canvas to draw the board on')
    startLayer(pen)
    paintBackground(pen, scene)
    if (scene.tray) drawTray(pen, scene, scene.tray)
    paintPieces(pen, scene)
    // Awaited so that the overlay, painted next, lands on top of the mark.
    if (marker) await drawMarkerSnapshot(pen, marker)
    drawOverlay(pen, scene, scene.overlay)
    // The await holds back the finally block, which would otherwise empty the canvas while the
    // encoding may still be running.
    return await encodePng(canvas)
  } finally {
    releaseCanvas(canvas)
  }
}

function encodePng(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((image) => {
      // toBlob reports a failure by passing null, not by throwing.
      if (image) resolve(image)
      else reject(new Error('The export of the board failed'))
    }, 'image/png')
  })
}
