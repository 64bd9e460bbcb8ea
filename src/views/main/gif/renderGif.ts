/*
 * Turns the main line of a game into an animated GIF. Each position is paired with its duration,
 * drawn on one shared canvas, captioned, read back as pixels and passed to a worker that encodes
 * it. The next frame waits for the worker's answer, so frames arrive in order and don't pile up. A
 * final null message fetches the file.
 */
import { mainLineNodes } from '@/core/tree/treeWalk'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { BoardArray, MoveCord } from '@/core/types'
import { translate } from '@/locales'
import type { GifFramePixels } from './gif.worker'

const GIF_FRAME_WIDTH = 500
const GIF_FRAME_HEIGHT = 600
/** Below the board two lines say what is shown. */
const GIF_CAPTION_TOP = 550
const CAPTION_LEFT = 10

const DEFAULT_INTERVAL = 2

/** Times are in seconds. */
export interface GifParameters {
  /** In place of the usual line below the board. */
  title: string
  interval: number
  startHold: number
  endHold: number
}

export interface GifFrame {
  node: MoveTreeNode
  /** Milliseconds. */
  delay: number
}

/** Every position of the main line, the first one included. */
export function listGifFrames(
  root: MoveTreeNode,
  { interval, startHold, endHold }: Omit<GifParameters, 'title'>,
): GifFrame[] {
  const nodes = mainLineNodes(root)
  const usual = orElse(interval, DEFAULT_INTERVAL)
  return nodes.map((node, index) => {
    // The last position is tested first, so a game without moves, whose only position is both
    // first and last, takes the end hold.
    const hold = index === nodes.length - 1 ? endHold : index === 0 ? startHold : usual
    return { node, delay: Math.round(orElse(hold, usual) * 1000) }
  })
}

/**
 * NaN fails the comparison too, so an emptied field falls back just like zero or a negative
 * number.
 */
const orElse = (seconds: number, otherwise: number) => (seconds > 0 ? seconds : otherwise)

export interface GifOptions {
  frames: readonly GifFrame[]
  title: string
  /** Draws one position in the look of the board. */
  drawGifBoard: (
    canvas: HTMLCanvasElement,
    pen: CanvasRenderingContext2D,
    position: BoardArray,
    move: MoveCord | null,
    scale: number,
  ) => Promise<void>
  /** Frames that are done. */
  onProgress: (done: number) => void
  /** Ends the work at once. */
  signal: AbortSignal
}

/** Makes the animation, in a worker of its own; null once it is stopped. */
export async function renderGif(options: GifOptions): Promise<Blob | null> {
  const { frames, drawGifBoard, onProgress, signal } = options
  const title = options.title || translate('gui.gif.watermark')
  const canvas = document.createElement('canvas')
  canvas.width = GIF_FRAME_WIDTH
  canvas.height = GIF_FRAME_HEIGHT
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  if (!pen) throw new Error('The page has no canvas to draw the animation on')
  const worker = new Worker(new URL('./gif.worker.ts', import.meta.url))
  try {
    for (const [index, { node, delay }] of frames.entries()) {
      // The root has no move leading to it, so none is passed for drawing.
      const move = node.parent ? node.moveCord : null
      if (node.board) await drawGifBoard(canvas, pen, node.board, move, 1)
      // Counts moves rather than frames: five frames are captioned 0 to 4, each with a total of 4.
      drawCaption(pen, [
        title,
        translate('gui.gif.frameCaption', { count: index, total: frames.length - 1 }),
      ])
      const { data, width, height } = pen.getImageData(0, 0, canvas.width, canvas.height)
      await askWorker(worker, { pixels: data, width, height, delay })
      // A stop during drawing or encoding is noticed here, once the worker has answered.
      if (signal.aborted) return null
      onProgress(index + 1)
    }
    const file = await askWorker(worker, null)
    return signal.aborted ? null : new Blob([file], { type: 'image/gif' })
  } finally {
    // Runs after success, a stop and an error alike, so no worker outlives its animation.
    worker.terminate()
  }
}

function drawCaption(pen: CanvasRenderingContext2D, lines: readonly string[]): void {
  pen.font = '16px Arial'
  pen.fillStyle = 'white'
  // The canvas is reused, so the previous caption has to be painted over before the new one is
  // written.
  pen.fillRect(0, GIF_CAPTION_TOP, GIF_FRAME_WIDTH, GIF_FRAME_HEIGHT - GIF_CAPTION_TOP)
  pen.fillStyle = 'black'
  for (const [index, line] of lines.entries()) {
    const width = GIF_FRAME_WIDTH - 2 * CAPTION_LEFT
    // The baselines lie at 570 and 590. The last argument squeezes a line wider than 480 pixels
    // instead of letting it run off the edge.
    pen.fillText(line, CAPTION_LEFT, GIF_CAPTION_TOP + 20 * (index + 1), width)
  }
}

/**
 * Answers don't say which message they belong to, so the caller must await each one before asking
 * again.
 */
function askWorker(worker: Worker, frame: GifFramePixels | null): Promise<BlobPart> {
  return new Promise((resolve, reject) => {
    const fail = ({ message }: ErrorEvent) => reject(new Error(message || 'The GIF worker failed'))
    worker.addEventListener('message', ({ data }) => resolve(data), { once: true })
    worker.addEventListener('error', fail, { once: true })
    // Hands the pixel buffer over without copying it; the page can't read those pixels afterwards.
    worker.postMessage(frame, frame ? [frame.pixels.buffer] : [])
  })
}
