/** A move that an opening book knows for a position. */
export interface BookMove {
  /** As coordinates. */
  move: string
  /** From the view of the side that plays it. */
  score: number
  games: number
  sources: readonly string[]
  /** The book that it comes from. */
  primary: string
  /** What stands in the book that takes the user's changes. */
  own?: { score: number; memo: string; valid: boolean }
}

export interface BookAnswer {
  /** The position is in a book. */
  hit: boolean
  /** Best first. */
  moves: readonly BookMove[]
  /** Moves that the user has switched off. */
  disabled: readonly BookMove[]
}

export interface BookEntry {
  fen: string
  move: string
  score: number
  memo: string
  valid: boolean
}

/** The opening books of a shell. Views follow its members, so they have to be reactive. */
export interface OpeningBookStore {
  books: readonly unknown[]
  /** At least one book is switched on. */
  hasActiveBooks: boolean
  /** Moves whenever known answers change. */
  bookCacheVersion: number
  /** undefined for a position that was never looked up. */
  cachedLookup(fen: string): BookAnswer | null | undefined
  lookup(fen: string): void
  lookupMany(fens: readonly string[]): Promise<void>
  /** The book that takes changes. */
  writeTargetBook: { id: string; name: string } | null
  putBookMove(entry: BookEntry): Promise<{ ok: boolean }>
  deleteBookMove(entry: Pick<BookEntry, 'fen' | 'move'>): Promise<{ ok: boolean }>
}
