import '@/core/olderBrowsers'
import { createGifEncoder } from './createGifEncoder'

export interface GifFramePixels {
  pixels: Uint8ClampedArray<ArrayBuffer>
  width: number
  height: number
  /** Milliseconds for which the frame is shown. */
  delay: number
}

let encoder: ReturnType<typeof createGifEncoder> | undefined

/** Each frame is answered, so that the page draws no faster than this works; null asks for the file. */
self.addEventListener('message', ({ data }: MessageEvent<GifFramePixels | null>) => {
  if (!data) {
    postMessage(encoder?.finish())
    return
  }
  const { pixels, width, height, delay } = data
  encoder ??= createGifEncoder(width, height)
  encoder.addFrame(pixels, delay)
  postMessage(undefined)
})
