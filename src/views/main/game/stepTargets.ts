import type { MoveEntry } from '@/analysis/moveEntry'

/**
 * Where a jump back stops: the position in which the nearest alternative to a move was played. Null
 * stands for the start position. `current` is the shown move's place in the line, -1 at the start.
 */
export function branchBefore(line: readonly MoveEntry[], current: number): MoveEntry | null {
  for (let index = current; index > 0; index--) {
    if (line[index].variantInfo) return line[index - 1]
  }
  return null
}

/** Where a jump ahead stops: the next position with several moves. Null stands for the line's end. */
export function branchAfter(line: readonly MoveEntry[], current: number): MoveEntry | null {
  for (let index = current + 1; index < line.length - 1; index++) {
    if (line[index + 1].variantInfo) return line[index]
  }
  return null
}
