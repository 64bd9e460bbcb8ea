import type { Picture } from './imagePixels'
import { loadImage } from './loadImage'

/** Those that nobody has taken yet. */
const requested = new Map<string, Promise<Picture>>()

/** For a picture that will be wanted soon. */
export function requestPicture(url: string): void {
  const request = unpack(url)
  requested.set(url, request)
  // Who takes it hears of it.
  request.catch(() => {})
}

export function loadPicture(url: string): Promise<Picture> {
  const request = requested.get(url) ?? unpack(url)
  requested.delete(url)
  return request
}

/** An element is unpacked on the page's own thread, by whoever draws it first. A bitmap comes ready from another. */
async function unpack(url: string): Promise<Picture> {
  try {
    const reply = await fetch(url)
    return await createImageBitmap(await reply.blob())
  } catch {
    // An older browser, a drawing made of lines, or no picture at all.
    return loadImage(url)
  }
}
