/**
 * Text in and out. A command is read word by word from the input buffer; lines are written into the
 * output buffer, which the loader empties. The search and the commands write at the same time in the
 * threaded builds, hence the lock, held for one line at most.
 */
import { INPUT, OUTPUT, OUTPUT_SIZE, SHARED, TAKEN } from './memory'
import { lock, unlock } from './shared'

const LOCK: usize = SHARED
const LENGTH: usize = SHARED + 4
/** Kept free for "bestmove" when nobody empties the buffer. */
const RESERVE: u32 = 4096

// --- Reading ---------------------------------------------------------------------------------

let wordStart: usize = INPUT
let wordEnd: usize = INPUT

function isBlank(character: i32): bool {
  return character == 32 || (character >= 9 && character <= 13)
}

export function openCommand(): void {
  wordStart = INPUT
  wordEnd = INPUT
}

/** Moves on to the next word; false at the end of the command. */
export function nextWord(): bool {
  let at = wordEnd
  while (isBlank(load<u8>(at))) at++
  wordStart = at
  while (load<u8>(at) != 0 && !isBlank(load<u8>(at))) at++
  wordEnd = at
  return wordEnd > wordStart
}

/** Steps back, so that nextWord gives the same word again. */
export function keepWord(): void {
  wordEnd = wordStart
}

export function wordLength(): i32 {
  return <i32>(wordEnd - wordStart)
}

export function wordCharacter(index: i32): i32 {
  return index < wordLength() ? <i32>load<u8>(wordStart + <usize>index) : 0
}

function lowerCase(character: i32): i32 {
  return character >= 65 && character <= 90 ? character + 32 : character
}

/** Compares without regard to case, as option names are written in many ways. */
export function wordIs(text: string): bool {
  if (wordLength() != text.length) return false
  for (let i = 0; i < text.length; i++) {
    if (lowerCase(wordCharacter(i)) != lowerCase(text.charCodeAt(i))) return false
  }
  return true
}

/** The word as a whole number, or the fallback when it is none; huge numbers stop at 2^53. */
export function wordNumber(fallback: i64): i64 {
  const negative = wordCharacter(0) == 45
  let index = i32(negative)
  if (index >= wordLength()) return fallback
  let value: i64 = 0
  for (; index < wordLength(); index++) {
    const digit = wordCharacter(index) - 48
    if (digit < 0 || digit > 9) return fallback
    value = min<i64>(value * 10 + digit, 1 << 53)
  }
  return negative ? -value : value
}

// --- Writing ---------------------------------------------------------------------------------

let cursor: u32 = 0
let important: bool = false

function put(character: i32): void {
  const limit = <u32>OUTPUT_SIZE - (important ? 2 : RESERVE)
  if (cursor < limit) store<u8>(OUTPUT + cursor++, <u8>character)
}

/** Begins a line; `mustArrive` lets it use the room kept free for lines that may not be lost. */
export function beginLine(mustArrive: bool = true): void {
  lock(LOCK)
  cursor = load<u32>(LENGTH)
  important = mustArrive
}

export function endLine(): void {
  put(10)
  // A line that didn't fit whole is dropped whole.
  if (load<u8>(OUTPUT + cursor - 1) == 10) store<u32>(LENGTH, cursor)
  unlock(LOCK)
}

export function write(text: string): void {
  for (let i = 0; i < text.length; i++) put(text.charCodeAt(i))
}

export function writeWord(): void {
  for (let i = 0; i < wordLength(); i++) put(wordCharacter(i))
}

export function writeNumber(value: i64): void {
  if (value < 0) {
    put(45)
    value = -value
  }
  let scale: i64 = 1
  while (value / scale >= 10) scale *= 10
  for (; scale > 0; scale /= 10) put(48 + <i32>((value / scale) % 10))
}

export function writeSquare(square: i32): void {
  put(97 + (square % 9))
  put(48 + 9 - square / 9)
}

export function writeMove(move: i32): void {
  if (move == 0) {
    write('(none)')
    return
  }
  writeSquare(move >> 7)
  writeSquare(move & 127)
}

export function say(text: string): void {
  beginLine()
  write(text)
  endLine()
}

/** Hands over what was written since the last call as a text that ends in a zero, or 0 for none. */
export function takeOutput(): usize {
  lock(LOCK)
  const length = load<u32>(LENGTH)
  memory.copy(TAKEN, OUTPUT, length)
  store<u32>(LENGTH, 0)
  unlock(LOCK)
  store<u8>(TAKEN + length, 0)
  return length == 0 ? 0 : TAKEN
}
