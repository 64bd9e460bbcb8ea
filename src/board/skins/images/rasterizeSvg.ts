/*
 * Replaces SVG pictures among the arguments of an operation by PNGs, so that code without a DOM
 * can work on them. Each drawing is parsed, given a pixel size with a longer side of 1100, written
 * out again, loaded as a picture and painted on a canvas. It needs `DOMParser` and therefore has
 * to run on the page, before the arguments go to a worker.
 */
import { type Size, createPen, releaseCanvas } from '../../imagePixels'
import { encodeImage, loadFromBlob } from './workbench'

/** Longer side of the picture that comes of it. */
const RASTER_SIDE = 1100

/** Only a page can draw SVG: such pictures become PNG, also the one among the options of a board. */
export async function replaceSvg(args: unknown[]): Promise<void> {
  for (const [index, value] of args.entries()) {
    if (isSvg(value)) {
      args[index] = await rasterizeSvg(value)
    } else if (typeof value === 'object' && value && 'back' in value && isSvg(value.back)) {
      // The array is changed in place, but the options are copied, so the caller's object keeps
      // its SVG.
      args[index] = { ...value, back: await rasterizeSvg(value.back) }
    }
  }
}

function isSvg(value: unknown): value is Blob {
  if (!(value instanceof Blob)) return false
  // A file may come without a usable type, so its name counts too.
  return value.type === 'image/svg+xml' || (value instanceof File && /\.svg$/i.test(value.name))
}

async function rasterizeSvg(blob: Blob): Promise<Blob> {
  const { documentElement: root } = new DOMParser().parseFromString(
    await blob.text(),
    'image/svg+xml',
  )
  // `DOMParser` doesn't throw on broken XML; it returns a document that contains a `parsererror`
  // element.
  if (root.localName !== 'svg' || root.querySelector('parsererror')) {
    throw new Error('SVG 解析失败')
  }
  const { width, height } = scaleToRaster(root)
  const sized = new Blob([new XMLSerializer().serializeToString(root)], { type: 'image/svg+xml' })
  const picture = await loadFromBlob(sized).catch((cause: unknown) => {
    throw new Error('SVG 解码失败', { cause })
  })
  const pen = createPen({ width, height })
  try {
    pen.drawImage(picture, 0, 0, width, height)
    return await encodeImage(pen, 'png')
  } catch (cause) {
    throw new Error('SVG 转换失败', { cause })
  } finally {
    releaseCanvas(pen.canvas)
  }
}

/** Gives the drawing the size of the picture to come, whatever units it had. */
function scaleToRaster(root: Element): Size {
  const viewBox = readViewBox(root)
  const { width, height } = readSize(root) ?? viewBox ?? { width: 1, height: 1 }
  // Without a viewBox, a new width and height would enlarge the area but not the drawing in it.
  // The old size as viewBox makes it scale along.
  if (!viewBox) root.setAttribute('viewBox', `0 0 ${width} ${height}`)
  // A drawing of 200 by 100 gets the scale 5.5 and becomes 1100 by 550; small ones are enlarged
  // too.
  const scale = RASTER_SIDE / Math.max(width, height)
  const size = {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  }
  root.setAttribute('width', String(size.width))
  root.setAttribute('height', String(size.height))
  return size
}

function readSize(root: Element): Size | null {
  const [width, height] = ['width', 'height'].map((name) => {
    // Plain numbers and px match. Other units such as `100%` leave `digits` undefined, hence NaN,
    // and the viewBox decides.
    const [, digits] = /^\s*([\d.]+)(?:px)?\s*$/.exec(root.getAttribute(name) ?? '') ?? []
    return Number(digits)
  })
  return width > 0 && height > 0 ? { width, height } : null
}

function readViewBox(root: Element): Size | null {
  const parts = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  const [, , width, height] = parts
  return parts.length === 4 && parts.every(Number.isFinite) && width > 0 && height > 0
    ? { width, height }
    : null
}
