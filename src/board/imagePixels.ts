export type Picture = HTMLImageElement | HTMLCanvasElement

export interface Size {
  width: number
  height: number
}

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
export function readPixels(picture: Picture, { width, height }: Size): Pixels {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  try {
    const pen = canvas.getContext('2d', { willReadFrequently: true })
    if (!pen) throw new Error('No canvas to read pixels from')
    pen.drawImage(picture, 0, 0, width, height)
    return { width, height, data: pen.getImageData(0, 0, width, height).data }
  } finally {
    releaseCanvas(canvas)
  }
}

/** Some browsers keep a canvas's memory long after the last reference to it; an empty one holds none. */
export function releaseCanvas(canvas: HTMLCanvasElement): void {
  canvas.width = 0
  canvas.height = 0
}
