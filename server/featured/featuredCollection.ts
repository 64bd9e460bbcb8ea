export interface FeaturedGame {
  title: string
  /** What its address comes from, where the title may still change. */
  key?: string
  fen: string
  /** Notes on the first position and on the moves that follow it, in this order. */
  notes: readonly string[]
  /** In coordinates or in Chinese notation. */
  moves: string
  result: '1-0' | '1/2-1/2' | ''
  /** What lists picture: the position to solve, or the one that the line leads to. */
  cover: 'start' | 'end'
}

export interface FeaturedCollection {
  title: string
  description: string
  games: readonly FeaturedGame[]
  chapters?: readonly FeaturedCollection[]
}
