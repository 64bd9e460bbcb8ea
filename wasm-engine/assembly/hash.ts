/**
 * The table of searched positions, shared by all threads without locks: an entry's key is stored
 * mixed with its data, so that one written half by one thread and half by another matches nothing.
 *
 * An entry has 8 bytes of data, 7 of its key, and one that means nothing.
 */
import { EXACT, provesMate } from './mate'
import { SHARED, homeOf } from './memory'
import { settings } from './settings'

const ENTRY: usize = 16
const CLUSTER: usize = 64
const NOTHING: usize = CLUSTER - 1
const AGE: usize = SHARED + 128

// The entry that lookUp found.
export let foundMove: i32 = 0
export let foundScore: i32 = 0
export let foundEvaluation: i32 = 0
export let foundDepth: i32 = 0
export let foundBound: i32 = 0

let table: usize = 0
let clusters: u64 = 0
/** Memory from here on is as empty as the browser gave it: clearing it would only make it real. */
let untouched: usize = 0

/** Each instance looks up where the table lies before it searches. */
export function openTable(): void {
  table = (homeOf(settings.threads + 1) + 4095) & ~4095
  clusters = ((<u64>settings.hash) << 20) / <u64>CLUSTER
}

/** Grows the memory for this many threads and megabytes; false when the browser won't give it. */
export function reserve(threads: i32, megabytes: i32): bool {
  const needed = <u64>homeOf(threads + 1) + 4096 + ((<u64>megabytes) << 20)
  const pages = <i64>((needed + 65535) >> 16) - <i64>memory.size()
  if (pages <= 0) return true
  return needed < ((<u64>1) << 32) - 65536 && memory.grow(<i32>pages) >= 0
}

function endOfTable(): usize {
  return table + <usize>(clusters * <u64>CLUSTER)
}

/** Forgets what searches have learnt, in the table and in the threads' homes before it. */
export function clearLearnt(): void {
  openTable()
  // Home 0 only holds the position.
  const start = homeOf(1)
  const end = min(untouched, endOfTable())
  if (end > start) memory.fill(start, 0, end - start)
}

/** Called before each search, by the instance that also clears. */
export function newAge(): void {
  store<u32>(AGE, (load<u32>(AGE) + 1) & 31)
  openTable()
  untouched = max(untouched, endOfTable())
}

function clusterOf(key: u64): usize {
  return table + <usize>(((key >> 32) * clusters) >> 32) * CLUSTER
}

/**
 * Has a position's entries on their way from the memory while its move is still being made: a write doesn't wait
 * for them, as a read would.
 */
export function bringEarly(key: u64): void {
  store<u8>(clusterOf(key), 0, NOTHING)
}

// Data: move 16, score 16, evaluation 16, depth 8, bound 2, age 5 bits.

/** Reads no byte that `bringEarly` writes: that would wait for the write. */
function isOf(key: u64, entry: usize, data: u64): bool {
  return load<u64>(entry, 7) >> 8 == ((key ^ data) << 8) >> 8
}

export function lookUp(key: u64): bool {
  const first = clusterOf(key)
  for (let entry = first; entry < first + CLUSTER; entry += ENTRY) {
    const data = load<u64>(entry)
    if (data == 0 || !isOf(key, entry, data)) continue
    foundMove = <i32>(data & 0xffff)
    foundScore = <i32>(<i16>(data >> 16))
    foundEvaluation = <i32>(<i16>(data >> 32))
    foundDepth = <i32>((data >> 48) & 255)
    foundBound = <i32>((data >> 56) & 3)
    return true
  }
  foundMove = 0
  foundBound = 0
  foundDepth = 0
  return false
}

function worthOf(data: u64, age: u32): i32 {
  const behind = (age - <u32>(data >> 58)) & 31
  return <i32>((data >> 48) & 255) - <i32>behind * 8
}

function holdsProof(data: u64): bool {
  return provesMate(<i32>((data >> 56) & 3), <i32>(<i16>(data >> 16)))
}

export function remember(
  key: u64,
  move: i32,
  score: i32,
  evaluation: i32,
  depth: i32,
  bound: i32,
): void {
  const age = load<u32>(AGE)
  const first = clusterOf(key)
  let place = first
  let least = i32.MAX_VALUE
  for (let entry = first; entry < first + CLUSTER; entry += ENTRY) {
    const data = load<u64>(entry)
    if (isOf(key, entry, data)) {
      const isProof = provesMate(bound, score)
      if (!isProof && holdsProof(data)) return
      // A shallower result of the same position is worth less than what is there.
      const kept = <i32>((data >> 48) & 255)
      if (!isProof && bound != EXACT && depth + 3 < kept && <u32>(data >> 58) == age) return
      if (move == 0) move = <i32>(data & 0xffff)
      place = entry
      break
    }
    const worth = data == 0 ? i32.MIN_VALUE : worthOf(data, age)
    if (worth < least) {
      least = worth
      place = entry
    }
  }
  const data =
    <u64>(<u16>move) |
    ((<u64>(<u16>score)) << 16) |
    ((<u64>(<u16>evaluation)) << 32) |
    ((<u64>max(depth, 0)) << 48) |
    ((<u64>bound) << 56) |
    ((<u64>age) << 58)
  store<u64>(place, data)
  store<u64>(place, key ^ data, 8)
}

/** How full the table is with entries of this search, per mille. */
export function fullness(): i32 {
  const age = <u64>load<u32>(AGE)
  let used = 0
  for (let i = 0; i < 1000; i++) {
    const data = load<u64>(table + <usize>(i >> 2) * CLUSTER + <usize>(i & 3) * ENTRY)
    if (data != 0 && data >> 58 == age) used++
  }
  return used
}
