import { loadImage } from '../loadImage'

/** Paints the mark of the last move, which is an element of the page. A picture without it is still worth having. */
export async function drawMarkerSnapshot(
  pen: CanvasRenderingContext2D,
  marker: HTMLElement,
): Promise<void> {
  const { style } = marker
  const { width, height } = pen.canvas
  if (style.display !== 'block') return
  const boxWidth = share(style.width) * width
  const boxHeight = share(style.height) * height
  try {
    const image = await loadMarkerImage(marker, boxWidth, boxHeight)
    if (!image) return
    pen.save()
    pen.resetTransform()
    pen.drawImage(image, share(style.left) * width, share(style.top) * height, boxWidth, boxHeight)
    pen.restore()
  } catch (error) {
    console.warn('[ChessBoard] The mark of the last move is missing in the picture:', error)
  }
}

function share(percent: string): number {
  return (Number.parseFloat(percent) || 0) / 100
}

async function loadMarkerImage(
  marker: HTMLElement,
  width: number,
  height: number,
): Promise<HTMLImageElement | null> {
  const drawing = marker.querySelector('svg')
  if (drawing) return loadDrawing(drawing, width, height)
  const url = marker.querySelector('img')?.src
  return url ? loadImage(url) : null
}

async function loadDrawing(
  drawing: SVGSVGElement,
  width: number,
  height: number,
): Promise<HTMLImageElement> {
  const copy = document.importNode(drawing, true)
  // A drawing without a size of its own is none to a canvas.
  copy.setAttribute('width', String(Math.round(width)))
  copy.setAttribute('height', String(Math.round(height)))
  const text = new XMLSerializer().serializeToString(copy)
  const url = URL.createObjectURL(new Blob([text], { type: 'image/svg+xml' }))
  try {
    return await loadImage(url)
  } finally {
    URL.revokeObjectURL(url)
  }
}
