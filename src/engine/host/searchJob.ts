const MAX_MOVETIME = 2_147_483_647
const MAX_DEPTH = 255

/** Limits that are missing, 0 or negative don't bind. Without any, the search runs until it is stopped. */
export interface SearchRequest {
  /** A position text, with " moves " and the moves played since behind it where there are any. */
  fen: string
  /** Milliseconds. */
  movetime?: number
  depth?: number
  nodes?: number
  /** The only moves to consider. */
  searchMoves?: readonly string[] | null
  infinite?: boolean
  /** The best move will be played, so the search must come to an end. */
  apply?: boolean
  /** Another number makes it a new search, even of the same position. */
  epoch?: number
}

export interface SearchResult {
  bestmove: string | null
  ponder: string | null
  cancelled: boolean
  fen: string
}

export type SearchAnswer = Omit<SearchResult, 'fen'>

/** The answer of a search that ended without a move. */
export const CANCELLED: SearchAnswer = { bestmove: null, ponder: null, cancelled: true }

export class SearchJob {
  /** Settles once, whatever becomes of the search. */
  readonly promise: Promise<SearchResult>
  /** Stopped, or superseded by a newer one. */
  cancelled = false
  /** The engine refused its position. */
  rejected = false
  /** The moves of the last line that the engine named. */
  lastPV: string[] | null = null
  /** For the caller to note what the search is about. */
  targetMoveId: string | null = null
  /** Milliseconds since the page began. */
  dispatchedAt: number | null = null
  /** The worker has come to it. */
  hasStarted = false
  firstOutputAt: number | null = null
  /** Whether the result came with the engine's "bestmove" or had to be taken from its last line. */
  resultSource: 'bestmove' | 'pv' = 'bestmove'
  /** The search that a failure of the engine ended and that this one does again. */
  retryOf: SearchJob | null = null

  private resolve: (result: SearchResult) => void = () => {}

  constructor(
    readonly id: number,
    readonly request: SearchRequest,
  ) {
    this.promise = new Promise((resolve) => {
      this.resolve = resolve
    })
  }

  settle(answer: SearchAnswer): void {
    this.resolve({ ...answer, fen: this.request.fen })
  }

  /** Ends the job with the best that the engine has said so far. */
  settleFromLastPV(): void {
    const [bestmove = null, ponder = null] = this.lastPV ?? []
    this.resultSource = 'pv'
    this.settle({ bestmove, ponder, cancelled: this.cancelled })
  }
}

export function goCommand({ movetime, depth, nodes, searchMoves }: SearchRequest): string {
  return [
    'go',
    ...limitWords('movetime', movetime, MAX_MOVETIME),
    ...limitWords('depth', depth, MAX_DEPTH),
    ...limitWords('nodes', nodes, Number.MAX_SAFE_INTEGER),
    ...searchMovesWords(searchMoves),
  ].join(' ')
}

function limitWords(name: string, value: number | undefined, max: number): (string | number)[] {
  const limit = Math.floor(value ?? 0)
  return limit > 0 ? [name, Math.min(limit, max)] : []
}

export function searchMovesWords(moves: readonly string[] | null | undefined): string[] {
  return moves?.length ? ['searchmoves', ...moves] : []
}
