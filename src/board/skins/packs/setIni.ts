/** Where another program's board picture has its pieces, in pixels. */
export interface SetIni {
  /** Upper left corner of the first piece. */
  PieceLeft: number
  PieceTop: number
  /** Size of a piece, and distance of the lines. */
  PieceWidth: number
  PieceHeight: number
  [key: string]: number | string
}

/** One picture on a sheet of pieces. */
export interface SpriteCell {
  asset: string
  x: number
  y: number
  w: number
  h: number
  /** Place of the picture whose brightness is this one's opacity. */
  mask: { x: number; y: number } | null
}
