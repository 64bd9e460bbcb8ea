/**
 * The products in which the networks spend their time. `server/recognition/convolve.ts` runs this as
 * `convolve.wasm`, and says how the numbers lie.
 */

const NUMBER: usize = 4
/** Outputs that are counted at once, in two vectors of four. */
const GROUP: usize = 8 * NUMBER
/** Neighbours that share what is read of the matrix. */
const PLACES: usize = 4

/**
 * Goes over pictures of `width` × `width` places, one behind the other, and answers for `columns` × `rows`
 * places of each, at least four in a row. No answer is below `least`.
 */
export function convolve(
  pictures: usize,
  amount: usize,
  width: usize,
  channels: usize,
  size: usize,
  stride: usize,
  spread: usize,
  matrix: usize,
  groups: usize,
  least: f32,
  columns: usize,
  rows: usize,
  result: usize,
): void {
  const place = channels * NUMBER
  const step = stride * place
  const answer = groups * GROUP
  const lowest = f32x4.splat(least)
  for (let line: usize = 0; line < amount * rows; line++) {
    const top = (line / rows) * width + (line % rows) * stride
    for (let next: usize = 0; next < columns; next += PLACES) {
      // The last ones are counted again where they don't fill a turn.
      const column = min(next, columns - PLACES)
      const corner = pictures + (top * width + column * stride) * place
      const to = result + (line * columns + column) * answer
      let weights = matrix
      for (let group: usize = 0; group < groups; group++) {
        let a0 = v128.load(weights)
        let b0 = v128.load(weights, 16)
        let a1 = a0
        let b1 = b0
        let a2 = a0
        let b2 = b0
        let a3 = a0
        let b3 = b0
        weights += GROUP
        for (let y: usize = 0; y < size; y++) {
          for (let x: usize = 0; x < size; x++) {
            let at = corner + (y * width + x) * spread * place
            for (const end = at + place; at < end; at += NUMBER) {
              const a = v128.load(weights)
              const b = v128.load(weights, 16)
              weights += GROUP
              let input = v128.load32_splat(at)
              a0 = f32x4.add(a0, f32x4.mul(a, input))
              b0 = f32x4.add(b0, f32x4.mul(b, input))
              input = v128.load32_splat(at + step)
              a1 = f32x4.add(a1, f32x4.mul(a, input))
              b1 = f32x4.add(b1, f32x4.mul(b, input))
              input = v128.load32_splat(at + 2 * step)
              a2 = f32x4.add(a2, f32x4.mul(a, input))
              b2 = f32x4.add(b2, f32x4.mul(b, input))
              input = v128.load32_splat(at + 3 * step)
              a3 = f32x4.add(a3, f32x4.mul(a, input))
              b3 = f32x4.add(b3, f32x4.mul(b, input))
            }
          }
        }
        const first = to + group * GROUP
        store(first, f32x4.max(a0, lowest), f32x4.max(b0, lowest))
        store(first + answer, f32x4.max(a1, lowest), f32x4.max(b1, lowest))
        store(first + 2 * answer, f32x4.max(a2, lowest), f32x4.max(b2, lowest))
        store(first + 3 * answer, f32x4.max(a3, lowest), f32x4.max(b3, lowest))
      }
    }
  }
}

function store(to: usize, first: v128, second: v128): void {
  v128.store(to, first)
  v128.store(to, second, 16)
}
