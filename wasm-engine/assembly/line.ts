/** The expected line of play from each ply on, kept per thread. */
import { LINES, LINE_SIZE, home } from './memory'

function lineAt(ply: i32): usize {
  return home + LINES + <usize>ply * LINE_SIZE
}

/** Lines end in a zero. */
export function clearLine(ply: i32): void {
  store<u16>(lineAt(ply), 0)
}

export function extendLine(ply: i32, move: i32): void {
  copyLine(lineAt(ply), move, ply + 1)
}

/** Writes the move and the line that follows it from the given ply. */
export function copyLine(target: usize, move: i32, ply: i32): void {
  store<u16>(target, <u16>move)
  let source = lineAt(ply)
  let next: u16
  do {
    target += 2
    next = load<u16>(source)
    store<u16>(target, next)
    source += 2
  } while (next != 0)
}
