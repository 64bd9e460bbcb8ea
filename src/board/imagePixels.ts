export type Picture = HTMLImageElement | HTMLCanvasElement | ImageBitmap

export interface Size {
  width: number
  height: number
}

export type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

export interface Pixels extends Size {
  /** Red, green, blue and alpha of each pixel, row by row. */
  data: Uint8ClampedArray<ArrayBuffer>
}

/** The picture's own size, whatever size it is shown at. */
export function pictureSize(picture: Picture): Size {
  return picture instanceof HTMLImageElement
    ? {
        width: picture.naturalWidth || picture.width,
        height: picture.naturalHeight || picture.height,
      }
    : { width: picture.width, height: picture.height }
}

/** Throws where the browser keeps the pixels back, for example those of another origin's picture. */
export function readPixels(picture: CanvasImageSource, { width, height }: Size): Pixels {
  const pen = createPen({ width, height })
  try {
    pen.drawImage(picture, 0, 0, width, height)
    return { width, height, data: pen.getImageData(0, 0, width, height).data }
  } finally {
    releaseCanvas(pen.canvas)
  }
}

/** Draws on a new canvas whose pixels will be read. Workers have no page to make one. */
export function createPen(size: Size): Pen {
  const pen = openPen(size)
  if (!pen) throw new Error('No canvas to draw on')
  return pen
}

function openPen({ width, height }: Size): Pen | null {
  const options: CanvasRenderingContext2DSettings = { willReadFrequently: true }
  if (typeof document === 'undefined') {
    return new OffscreenCanvas(width, height).getContext('2d', options)
  }
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas.getContext('2d', options)
}

/** Some browsers keep a canvas's memory long after the last reference to it; an empty one holds none. */
export function releaseCanvas(canvas: HTMLCanvasElement | OffscreenCanvas): void {
  canvas.width = 0
  canvas.height = 0
}
