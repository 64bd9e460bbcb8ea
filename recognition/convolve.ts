/**
 * The products in which the networks spend their time. `server/recognition/convolve.ts` runs this as
 * `convolve.wasm`, and says how the numbers lie.
 */

const NUMBER: usize = 4
/** Outputs that are counted at once, in two vectors of four. */
const GROUP: usize = 8 * NUMBER
/** Neighbours that share what is read of the matrix. */
const PLACES: usize = 4

/** Before this lie constants. */
export const room: usize = __heap_base

/**
 * Goes over pictures of `width` × `height` places, one behind the other, and answers for `columns` × `rows`
 * places of each, at least four in a row. Beyond a picture's edge there is nothing. No answer is below `least`.
 *
 * Whole numbers of 16 bits are multiplied three times as fast as fractions. So what the pictures hold becomes
 * such numbers first, of at most `most`: then no sum grows beyond 32 bits.
 */
export function convolve(
  values: usize,
  amount: usize,
  width: usize,
  height: usize,
  channels: usize,
  size: usize,
  stride: usize,
  spread: usize,
  matrix: usize,
  groups: usize,
  most: f32,
  least: f32,
  columns: usize,
  rows: usize,
  pictures: usize,
  result: usize,
): void {
  const factor = factorFor(largest(values, amount * width * height * channels), most)
  /** Two channels lie together. */
  const place = ((channels + 1) / 2) * NUMBER
  const reach = ((size - 1) / 2) * spread
  const line = (width + 2 * reach) * place
  const picture = (height + 2 * reach) * line
  memory.fill(pictures, 0, amount * picture)
  for (let row: usize = 0; row < amount * height; row++) {
    const to = pictures + (row / height) * picture + ((row % height) + reach) * line + reach * place
    const from = values + row * width * channels * NUMBER
    if (channels % 2 === 0) {
      makeWhole(from, width * channels, factor, to)
    } else {
      for (let x: usize = 0; x < width; x++) {
        makeWhole(from + x * channels * NUMBER, channels, factor, to + x * place)
      }
    }
  }

  const step = stride * place
  const answer = groups * GROUP
  const lowest = f32x4.splat(least)
  const unit = f32x4.splat(1 / factor)
  for (let row: usize = 0; row < amount * rows; row++) {
    const top = pictures + (row / rows) * picture + (row % rows) * stride * line
    for (let next: usize = 0; next < columns; next += PLACES) {
      // The last ones are counted again where they don't fill a turn.
      const column = min(next, columns - PLACES)
      const corner = top + column * step
      const to = result + (row * columns + column) * answer
      let weights = matrix
      for (let group: usize = 0; group < groups; group++) {
        const shiftA = v128.load(weights)
        const shiftB = v128.load(weights, 16)
        const scaleA = f32x4.mul(v128.load(weights, 32), unit)
        const scaleB = f32x4.mul(v128.load(weights, 48), unit)
        weights += 2 * GROUP
        let a0 = i32x4.splat(0)
        let b0 = a0
        let a1 = a0
        let b1 = a0
        let a2 = a0
        let b2 = a0
        let a3 = a0
        let b3 = a0
        for (let y: usize = 0; y < size; y++) {
          for (let x: usize = 0; x < size; x++) {
            let at = corner + y * spread * line + x * spread * place
            for (const end = at + place; at < end; at += NUMBER) {
              const a = v128.load(weights)
              const b = v128.load(weights, 16)
              weights += GROUP
              let input = v128.load32_splat(at)
              a0 = i32x4.add(a0, i32x4.dot_i16x8_s(a, input))
              b0 = i32x4.add(b0, i32x4.dot_i16x8_s(b, input))
              input = v128.load32_splat(at + step)
              a1 = i32x4.add(a1, i32x4.dot_i16x8_s(a, input))
              b1 = i32x4.add(b1, i32x4.dot_i16x8_s(b, input))
              input = v128.load32_splat(at + 2 * step)
              a2 = i32x4.add(a2, i32x4.dot_i16x8_s(a, input))
              b2 = i32x4.add(b2, i32x4.dot_i16x8_s(b, input))
              input = v128.load32_splat(at + 3 * step)
              a3 = i32x4.add(a3, i32x4.dot_i16x8_s(a, input))
              b3 = i32x4.add(b3, i32x4.dot_i16x8_s(b, input))
            }
          }
        }
        const first = to + group * GROUP
        settle(first, a0, scaleA, shiftA, lowest)
        settle(first + 16, b0, scaleB, shiftB, lowest)
        settle(first + answer, a1, scaleA, shiftA, lowest)
        settle(first + answer + 16, b1, scaleB, shiftB, lowest)
        settle(first + 2 * answer, a2, scaleA, shiftA, lowest)
        settle(first + 2 * answer + 16, b2, scaleB, shiftB, lowest)
        settle(first + 3 * answer, a3, scaleA, shiftA, lowest)
        settle(first + 3 * answer + 16, b3, scaleB, shiftB, lowest)
      }
    }
  }
}

function settle(to: usize, sum: v128, scale: v128, shift: v128, lowest: v128): void {
  const value = f32x4.add(f32x4.mul(f32x4.convert_i32x4_s(sum), scale), shift)
  v128.store(to, f32x4.max(value, lowest))
}

function largest(values: usize, amount: usize): f32 {
  const end = values + amount * NUMBER
  let found = f32x4.splat(0)
  for (; values + 16 <= end; values += 16) found = f32x4.max(found, f32x4.abs(v128.load(values)))
  let one = max(
    max(f32x4.extract_lane(found, 0), f32x4.extract_lane(found, 1)),
    max(f32x4.extract_lane(found, 2), f32x4.extract_lane(found, 3)),
  )
  for (; values < end; values += NUMBER) one = max(one, abs(load<f32>(values)))
  return one
}

/** A power of two, which changes no digit. */
function factorFor(value: f32, most: f32): f32 {
  let factor: f32 = 1
  while (value * factor > most) factor /= 2
  while (value * factor * 2 <= most && factor < 65536) factor *= 2
  return factor
}

function makeWhole(from: usize, amount: usize, factor: f32, to: usize): void {
  const end = from + amount * NUMBER
  const factors = f32x4.splat(factor)
  for (; from + 32 <= end; from += 32, to += 16) {
    const first = f32x4.nearest(f32x4.mul(v128.load(from), factors))
    const second = f32x4.nearest(f32x4.mul(v128.load(from, 16), factors))
    const whole = i16x8.narrow_i32x4_s(
      i32x4.trunc_sat_f32x4_s(first),
      i32x4.trunc_sat_f32x4_s(second),
    )
    v128.store(to, whole)
  }
  for (; from < end; from += NUMBER, to += 2) {
    store<i16>(to, i16(nearest(load<f32>(from) * factor)))
  }
}

/**
 * Every row of `asked` holds a question, a name and what it has to say, `heads` × `size` numbers each. It gets what
 * all rows have to say, and more of those whose names answer its question.
 */
export function attend(
  asked: usize,
  rows: usize,
  heads: usize,
  size: usize,
  shares: usize,
  result: usize,
): void {
  const part = size * NUMBER
  const width = heads * part
  const end = asked + rows * 3 * width
  const unit: f32 = 1 / Mathf.sqrt(f32(size))
  for (let question = asked; question < end; question += 2 * width) {
    for (const rest = question + width; question < rest; question += part, result += part) {
      const names = asked + width + ((question - asked) % (3 * width))
      let most: f32 = -f32.MAX_VALUE
      let share = shares
      for (let name = names; name < end; name += 3 * width, share += NUMBER) {
        const likeness = unit * product(question, name, part)
        store<f32>(share, likeness)
        most = max(most, likeness)
      }
      let all: f32 = 0
      for (let at = shares; at < share; at += NUMBER) {
        const value = Mathf.exp(load<f32>(at) - most)
        store<f32>(at, value)
        all += value
      }
      for (let i: usize = 0; i < part; i += 16) {
        let sum = f32x4.splat(0)
        let word = names + width + i
        for (let at = shares; at < share; at += NUMBER, word += 3 * width) {
          sum = f32x4.add(sum, f32x4.mul(v128.load32_splat(at), v128.load(word)))
        }
        v128.store(result + i, f32x4.div(sum, f32x4.splat(all)))
      }
    }
  }
}

function product(one: usize, other: usize, bytes: usize): f32 {
  let sum = f32x4.splat(0)
  for (let i: usize = 0; i < bytes; i += 16) {
    sum = f32x4.add(sum, f32x4.mul(v128.load(one + i), v128.load(other + i)))
  }
  return (
    f32x4.extract_lane(sum, 0) +
    f32x4.extract_lane(sum, 1) +
    f32x4.extract_lane(sum, 2) +
    f32x4.extract_lane(sum, 3)
  )
}
