import { ChessPieceSide } from '@/core/board/pieces'
import { BOARD_POINTS } from '@/core/board/position'
import type { BoardArray } from '@/core/types'
import type { JieqiSide } from './pieces'

/** 64 bits in two unsigned words. */
export type JieqiKey = [first: number, second: number]

/** The keys of stored games depend on it. */
const SEED = 2_403_113_495
const PIECE_BYTES = 32

/** The published mulberry32 generator, as whole words. */
function createRandom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let word = Math.imul(state ^ (state >>> 15), 1 | state)
    word = (word + Math.imul(word ^ (word >>> 7), 61 | word)) ^ word
    return (word ^ (word >>> 14)) >>> 0
  }
}

const random = createRandom(SEED)
const drawKey = (): JieqiKey => [random(), random()]

/** By piece byte and square: a covered piece and a turned one of its kind differ. */
const PIECE_KEYS = Array.from({ length: PIECE_BYTES * BOARD_POINTS }, drawKey)
const BLACK_TO_MOVE = drawKey()

function combine(keys: readonly JieqiKey[]): JieqiKey {
  let first = 0
  let second = 0
  for (const key of keys) {
    first ^= key[0]
    second ^= key[1]
  }
  return [first >>> 0, second >>> 0]
}

function keyOf(piece: number, square: number): JieqiKey {
  return PIECE_KEYS[piece * BOARD_POINTS + square]
}

/** The same for equal boards with the same side to move, whatever the hidden pieces are. */
export function jieqiHash(board: BoardArray, turn: JieqiSide): JieqiKey {
  const keys = turn === ChessPieceSide.BLACK ? [BLACK_TO_MOVE] : []
  for (const [square, piece] of board.entries()) {
    if (piece !== 0) keys.push(keyOf(piece, square))
  }
  return combine(keys)
}

/** The key after a move; a covered piece is placed as what it turns out to be. */
export function jieqiHashAfterMove(
  key: JieqiKey,
  moving: number,
  from: number,
  placed: number,
  to: number,
  captured: number,
): JieqiKey {
  const keys = [key, BLACK_TO_MOVE, keyOf(moving, from), keyOf(placed, to)]
  return combine(captured ? [...keys, keyOf(captured, to)] : keys)
}
