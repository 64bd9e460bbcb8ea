/*
 * Draws a piece with its shadow on a square canvas and encodes that. The shadow's measures are
 * fractions of the side the piece is drawn at, so they suit pictures of any size.
 */
import type { SkinExt } from '../localSkin'
import { type PieceShadow, bakedShadowCanvas, normalizeShadow } from '../pieceShadow'
import { Workbench, encodeImage } from './workbench'

/** Paints a shadow under a piece. The picture grows by `scale`, so that the shadow has room. */
export function addPieceShadow(
  blob: Blob,
  shadow: PieceShadow | null,
  ext: SkinExt,
): Promise<{ blob: Blob; scale: number }> {
  return Workbench.use(async (bench) => {
    const look = normalizeShadow(shadow)
    if (!look) throw new Error('没有阴影参数')

    const picture = await bench.decode(blob)
    const longerSide = Math.max(picture.width, picture.height)
    const { size, draw, offset, scale } = bakedShadowCanvas(longerSide, look)
    // The longer side fills `draw` and the other keeps its proportion: a picture of 100 by 200
    // becomes half as wide as `draw`, and `x` centres it.
    const width = (draw * picture.width) / longerSide
    const height = (draw * picture.height) / longerSide
    const pen = bench.pen({ width: size, height: size })
    // The canvas applies shadow settings to later drawing only, so they come before `drawImage`.
    pen.shadowColor = `rgba(0, 0, 0, ${look.opacity})`
    pen.shadowBlur = look.blur * draw
    pen.shadowOffsetX = look.dx * draw
    pen.shadowOffsetY = look.dy * draw
    const x = offset + (draw - width) / 2
    const y = offset + (draw - height) / 2
    pen.drawImage(picture, x, y, width, height)
    return { blob: await encodeImage(pen, ext), scale }
  })
}
