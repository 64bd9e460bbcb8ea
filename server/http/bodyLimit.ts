import { bodyLimit } from 'hono/body-limit'
import { Refusal } from './reply'

/** A body of more bytes is refused in words: a plain 413 would look like a broken connection. */
export function limitBody(bytes: number) {
  return bodyLimit({
    maxSize: bytes,
    onError: () => {
      throw new Refusal('tooLarge')
    },
  })
}
