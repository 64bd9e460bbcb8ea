/** The kind of centipawn score that the engine reports; the values are those of its option "ScoreType". */
export const ScoreType = {
  ELO: 'Elo',
  PAWN: 'PawnValueNormalized',
  RAW: 'Raw',
} as const
export type ScoreType = (typeof ScoreType)[keyof typeof ScoreType]

/**
 * A score from the side to move's view. A positive mate is the number of moves in which that side
 * mates, a negative one the number in which it is mated; mate 0 stands for a position without a
 * legal move.
 */
export type EngineScore = { cp: number; mate?: undefined } | { mate: number; cp?: undefined }

/** Per mille, for the side to move. */
export type Wdl = [win: number, draw: number, loss: number]

/** The evaluation of a position, for its side to move. */
export interface ScoreInfo {
  depth: number
  nodes?: number
  /** Milliseconds. */
  time?: number
  score: EngineScore
  wdl?: Wdl
  /** Records out of comments carry none and count as "Elo". */
  scoreType?: ScoreType
  /** 0 to 100, not capped. */
  winPercent?: number
  /** The engine reported only a lower or upper bound. */
  bound?: true
}
