export { UCI_MOVE_PATTERN } from '@/core/board/moves'

/** What makes two position texts the same position: the pieces and the side to move, not the counters. */
export function fenPositionKey(fen: string | null | undefined): string | null {
  const [placement, side = 'w'] = fen?.trim().split(/\s+/) ?? []
  return placement ? `${placement} ${side}` : null
}

export function samePosition(a: string | null | undefined, b: string | null | undefined): boolean {
  const key = fenPositionKey(a)
  return key !== null && key === fenPositionKey(b)
}
