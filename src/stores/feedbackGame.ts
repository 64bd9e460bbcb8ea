/** The game on the board, which feedback can take along. */
export interface FeedbackGame {
  /** Writes it with variations and notes, as record text. */
  full: () => string
  /** Writes its main line alone. */
  mainline: () => string
  /** The position on the board, and how many moves lead to it. */
  fen: string
  ply: number
}

/** null while the game has no moves. */
type GameSource = () => FeedbackGame | null

let source: GameSource | null = null

/** The board lends its game for as long as it doesn't call the result. */
export function provideCurrentGame(provided: GameSource): () => void {
  source = provided
  return () => {
    if (source === provided) source = null
  }
}

export function readCurrentGame(): FeedbackGame | null {
  try {
    return source?.() ?? null
  } catch (error) {
    console.warn('[feedback] The game on the board could not be read', error)
    return null
  }
}
