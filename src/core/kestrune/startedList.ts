import { isPositionText, trustedFen } from './positionText'

/** A list of moves may be led by its start position, which then counts more than the one given beside it. */
export function splitStart(
  list: readonly string[],
  fen: string,
): { start: string; moves: readonly string[] } {
  const [first, ...moves] = list
  if (first !== undefined && isPositionText(first)) return { start: first, moves }
  return { start: trustedFen(fen), moves: list }
}
