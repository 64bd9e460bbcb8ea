/*
 * Turns a picture of a board into a stored board image with the parameters that say where its
 * lines are. The lines come from the given settings or from a search in the original pixels. If
 * the picture is largely transparent, a ground is laid under it, and then the frame around the
 * lines is cut out, scaled down and encoded. Canvases and decoded pictures come from one
 * workbench, inside whose callback all of this runs.
 */
import { type BoardGrid, detectBoardGrid } from '@/core/grid/detectBoardGrid'
import { qiyunTemplate, squareGridTemplate } from '@/core/grid/gridTemplates'
import { lineProfiles } from '@/core/grid/lineProfiles'
import { type Pixels, readPixels } from '../../imagePixels'
import { iniGrid } from '../packs/setIni'
import { type BoardFrame, boardFrame, boardOutputSize, paramsFromGrid } from './boardFrame'
import { edgeColour, isMostlyTransparent, isOpaque } from './boardPixels'
import type { BoardImage, BoardImageOptions } from './skinImageOperations'
import { type Drawable, Workbench, encodeImage } from './workbench'

/** A board without holes has no fine edges to lose. */
const OPAQUE_QUALITY = 0.9

/** Finds the lines of a board in a picture, and cuts and scales it around them. */
export function processBoardImage(
  blob: Blob,
  { ext, back, ini, template }: BoardImageOptions,
): Promise<BoardImage> {
  return Workbench.use(async (bench) => {
    const picture = await bench.decode(blob)
    const { width, height } = picture
    const pixels = readPixels(picture, { width, height })
    const found = ini ? iniGrid(ini) : searchGrid(pixels, template)
    const { left, right, top, bottom, confidence, source: gridSource } = found
    const grid = { left, right, top, bottom }

    // The search above used the untouched pixels, so the pattern of a ground can't be mistaken for
    // lines. Edge colour and opacity are judged by the picture as it will be shown.
    const composited = !isOpaque(pixels) && isMostlyTransparent(pixels)
    const board = composited ? await layOnGround(bench, picture, back) : picture
    const shown = composited ? readPixels(board, { width, height }) : pixels

    const frame = boardFrame(grid, width, height)
    const cut = cutFrame(bench, board, frame, edgeColour(shown))
    const size = boardOutputSize(frame.width)
    const scaled = bench.downscale(cut, size)
    return {
      blob: await encodeImage(scaled, ext, isOpaque(shown) ? OPAQUE_QUALITY : undefined),
      params: paramsFromGrid(grid, frame),
      grid,
      confidence,
      gridSource,
      composited,
      ...size,
      sourceWidth: width,
      sourceHeight: height,
    }
  })
}

function searchGrid(
  { data, width, height }: Pixels,
  template: BoardImageOptions['template'],
): BoardGrid {
  // One template is handed over as the grid to use, the other merely as a fallback.
  return detectBoardGrid(
    lineProfiles(data, width, height),
    template === 'qiyun'
      ? { template: qiyunTemplate(width) }
      : { fallbackTemplate: squareGridTemplate(width, height) },
  )
}

async function layOnGround(
  bench: Workbench,
  picture: Drawable,
  back: Blob | null | undefined,
): Promise<Drawable> {
  const { width, height } = picture
  const pen = bench.pen({ width, height })
  // White stays visible where there is no pattern, where none could be made, and through holes in
  // it.
  pen.fillStyle = 'white'
  pen.fillRect(0, 0, width, height)
  const pattern = back && pen.createPattern(await bench.decode(back), 'repeat')
  if (pattern) {
    pen.fillStyle = pattern
    pen.fillRect(0, 0, width, height)
  }
  pen.drawImage(picture, 0, 0)
  return pen.canvas
}

/** What lies outside the picture takes the colour of its edges. */
function cutFrame(
  bench: Workbench,
  picture: Drawable,
  { x, y, width, height, padded }: BoardFrame,
  ground: string,
): Drawable {
  const pen = bench.pen({ width, height })
  const { canvas } = pen
  // A frame that isn't padded lies within the picture, so nothing of the canvas would stay bare.
  if (padded) {
    pen.fillStyle = ground
    pen.fillRect(0, 0, canvas.width, canvas.height)
  }
  // Frame sizes can be fractions, such as 909.09, but a canvas has whole pixels; scaling makes the
  // frame fill it exactly.
  pen.scale(canvas.width / width, canvas.height / height)
  // A negative `x` moves the picture inwards: -54.5 leaves a strip of 54.5 on the left.
  pen.drawImage(picture, -x, -y)
  return canvas
}
