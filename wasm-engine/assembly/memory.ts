/**
 * Where everything lives. All threads share one memory, and each runs its own instance of this
 * module, so nothing is ever allocated: shared data has fixed addresses below the module's own
 * constants, and each thread has a home of the same shape. Plain module variables belong to the
 * instance, hence to the thread.
 */

// Tables, filled once by the first instance and only read afterwards.
export const STEPS: usize = 1024 // [piece 16][square 90] 8 pairs of target and blocker
export const KNIGHT_SOURCES: usize = STEPS + 16 * 90 * 16 // [square 90] 8 pairs of source and blocker
export const ROWS: usize = KNIGHT_SOURCES + 90 * 16 // [square 96]
export const COLUMNS: usize = ROWS + 96 // [square 96]
export const ZOBRIST: usize = COLUMNS + 96 // [piece 16][square 90] of 8 bytes
export const REDUCTIONS: usize = ZOBRIST + 16 * 90 * 8 // [depth 64][move number 64] of 4 bytes

// What the threads tell each other.
export const SHARED: usize = REDUCTIONS + 64 * 64 * 4
export const SHARED_SIZE: usize = 4096

// Text in and out.
export const INPUT: usize = SHARED + SHARED_SIZE
export const INPUT_SIZE: usize = 1 << 17
export const OUTPUT: usize = INPUT + INPUT_SIZE
export const OUTPUT_SIZE: usize = 1 << 17
export const TAKEN: usize = OUTPUT + OUTPUT_SIZE

// All this has to end before 1 << 19, where build.mjs lets the module's own constants begin.

export const MAX_PLY: i32 = 120
/** Positions kept of the game before the search; older ones can't matter after so many quiet moves. */
export const MAX_GAME: i32 = 1000
export const MAX_MOVES: i32 = 512

// Offsets within a thread's home.
export const BOARD: usize = 0 // [square 96] piece codes; square 90 stays empty
export const ROW_BITS: usize = BOARD + 96 // [row 10] of 2 bytes: occupied columns
export const COLUMN_BITS: usize = ROW_BITS + 20 // [column 9] of 2 bytes: occupied rows
export const SIDE_BITS: usize = ROW_BITS + 40 // [side 2][half 2] of 8 bytes: squares 0-44 and 45-89
export const KINGS: usize = SIDE_BITS + 32 // [side 2]
export const COUNTERS: usize = KINGS + 8 // what other threads read: nodes (8 bytes)
export const STACK: usize = 256 // [position] of Step
export const STEP_SIZE: usize = 32
export const ACCUMULATORS: usize = STACK + <usize>(MAX_GAME + MAX_PLY + 8) * STEP_SIZE
export const ACCUMULATOR_SIZE: usize = 256 // [view 2][unit 64] of 2 bytes
export const MOVES: usize = ACCUMULATORS + <usize>(MAX_PLY + 8) * ACCUMULATOR_SIZE
export const LINES: usize = MOVES + <usize>((MAX_PLY + 8) * MAX_MOVES * 4)
export const LINE_SIZE: usize = <usize>(MAX_PLY + 8) * 2
export const FRAMES: usize = LINES + <usize>(MAX_PLY + 8) * LINE_SIZE
export const FRAME_SIZE: usize = 320
export const ROOT_MOVES: usize = FRAMES + <usize>(MAX_PLY + 8) * FRAME_SIZE
export const ROOT_MOVE_SIZE: usize = 32 + LINE_SIZE
export const QUIET_HISTORY: usize = ROOT_MOVES + <usize>MAX_MOVES * ROOT_MOVE_SIZE
export const CAPTURE_HISTORY: usize = QUIET_HISTORY + 16 * 96 * 2
export const FOLLOW_HISTORY: usize = CAPTURE_HISTORY + 16 * 96 * 8 * 2
/** One row for each piece and target: 16 pieces by 96 squares, of 2 bytes. */
export const FOLLOW_ROW: usize = 16 * 96 * 2
/** Room to set positions aside while an earlier part of the game is played through again. */
export const ASIDE: usize = FOLLOW_HISTORY + 16 * 96 * FOLLOW_ROW
export const LONGEST_CIRCLE: i32 = 32
export const HOME_SIZE: usize = (ASIDE + <usize>LONGEST_CIRCLE * STEP_SIZE + 63) & ~63

/** The home of the thread that this instance runs. */
export let home: usize = 0

export function moveInto(address: usize): void {
  home = address
}

export function homeOf(thread: i32): usize {
  return firstHome() + <usize>thread * HOME_SIZE
}

function firstHome(): usize {
  return (__heap_base + 4095) & ~4095
}
