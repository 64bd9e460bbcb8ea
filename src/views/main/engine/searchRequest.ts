import type { SearchRequest } from '@/engine/host/searchJob'

/** Whether two requests ask for one search. What becomes of its move makes no difference. */
export function isSameSearchRequest(a: SearchRequest | null, b: SearchRequest | null): boolean {
  return a !== null && b !== null && identify(a) === identify(b)
}

function identify(request: SearchRequest): string {
  const { fen, movetime = 0, depth = 0, nodes = 0, infinite = false, epoch = 0 } = request
  return [fen, movetime, depth, nodes, infinite, epoch, ...(request.searchMoves ?? [])].join()
}
