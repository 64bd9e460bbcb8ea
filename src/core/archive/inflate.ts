import { Inflate } from 'fflate'

/** A piece this small can't grow into more than 16 MB before its size is looked at. */
const PIECE_SIZE = 16 * 1024

/** Deflate can't pack more tightly, so a larger stated size is wrong. */
const MAX_RATIO = 1032

/** How much packed data is unpacked between two turns of the event loop. */
const TURN_SIZE = 1024 * 1024

/** Unpacks raw deflate data of a stated size; data that turns out longer or shorter throws. */
export function inflate(data: Uint8Array, size: number): Uint8Array<ArrayBuffer> {
  const steps = inflateInSteps(data, size)
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
  }
}

/** As `inflate`, but the page stays usable meanwhile. */
export async function inflateInTurns(
  data: Uint8Array,
  size: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const steps = inflateInSteps(data, size)
  for (let unpacked = PIECE_SIZE; ; unpacked += PIECE_SIZE) {
    const step = steps.next()
    if (step.done) return step.value
    if (unpacked % TURN_SIZE === 0) await new Promise((resolve) => setTimeout(resolve))
  }
}

function* inflateInSteps(data: Uint8Array, size: number): Generator<void, Uint8Array<ArrayBuffer>> {
  if (size > data.length * MAX_RATIO) throw new Error('Deflate data is too short for its size')
  const unpacked = new Uint8Array(size)
  let length = 0
  const stream = new Inflate((piece) => {
    if (length + piece.length > size) throw new Error('Deflate data is longer than its size')
    unpacked.set(piece, length)
    length += piece.length
  })
  for (let at = 0; at < data.length; at += PIECE_SIZE) {
    stream.push(data.subarray(at, at + PIECE_SIZE), at + PIECE_SIZE >= data.length)
    yield
  }
  if (length < size) throw new Error('Deflate data is shorter than its size')
  return unpacked
}
