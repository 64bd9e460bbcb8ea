import { type BoardGeometry, REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from './geometry'
import { crossOriginFor } from './loadImage'
import type { PieceAssetName } from './skins/skinAssets'

/** A part of the board, in steps of its grid; file 0 is the first from the left, rank 0 Black's own. */
export interface GridWindow {
  centerCol: number
  centerRow: number
  spanCols: number
  spanRows: number
}

export interface PreviewPiece {
  /** Name of the piece's picture, such as "wk". */
  asset: string
  col: number
  row: number
  src: string
  crossOrigin?: 'anonymous'
  /** "spin" is the "to" picture, turning. */
  overlay?: 'lift' | 'selection' | 'to' | 'spin' | 'halo'
  /** Picture of a "selection", "to" or "spin". */
  overlaySrc?: string
}

export interface BoardCropProps extends GridWindow {
  geometry: BoardGeometry
  boardSrc: string
  pieces?: PreviewPiece[]
  /** Picture of a piece whose round body the halo surrounds. */
  discSrc?: string
  /** Seconds for a turn of the halo or the "to" picture; without it they stand still. */
  haloPeriod?: number
  lazy?: boolean
  boardCrossOrigin?: 'anonymous'
}

/** The window that shows the whole board. */
export function fullImageCropWindow({
  offsetX,
  offsetY,
  gridWidth,
  gridHeight,
}: BoardGeometry): GridWindow {
  return {
    centerCol: (REFERENCE_BOARD_WIDTH / 2 - offsetX) / gridWidth,
    centerRow: (REFERENCE_BOARD_HEIGHT / 2 - offsetY) / gridHeight,
    spanCols: REFERENCE_BOARD_WIDTH / gridWidth,
    spanRows: REFERENCE_BOARD_HEIGHT / gridHeight,
  }
}

export type PlacedAsset = readonly [asset: PieceAssetName, col: number, row: number]

export function previewPieces(
  pieces: readonly PlacedAsset[],
  urlOf: (asset: PieceAssetName) => string | undefined,
): PreviewPiece[] {
  return pieces.map(([asset, col, row]) => {
    const src = urlOf(asset) ?? ''
    return { asset, col, row, src, crossOrigin: crossOriginFor(src) }
  })
}

/** The 32 pieces before the first move, Black's first. */
export const startPositionPieces: readonly PlacedAsset[] = [
  ['br', 0, 0],
  ['bn', 1, 0],
  ['bb', 2, 0],
  ['ba', 3, 0],
  ['bk', 4, 0],
  ['ba', 5, 0],
  ['bb', 6, 0],
  ['bn', 7, 0],
  ['br', 8, 0],
  ['bc', 1, 2],
  ['bc', 7, 2],
  ['bp', 0, 3],
  ['bp', 2, 3],
  ['bp', 4, 3],
  ['bp', 6, 3],
  ['bp', 8, 3],
  ['wr', 0, 9],
  ['wn', 1, 9],
  ['wb', 2, 9],
  ['wa', 3, 9],
  ['wk', 4, 9],
  ['wa', 5, 9],
  ['wb', 6, 9],
  ['wn', 7, 9],
  ['wr', 8, 9],
  ['wc', 1, 7],
  ['wc', 7, 7],
  ['wp', 0, 6],
  ['wp', 2, 6],
  ['wp', 4, 6],
  ['wp', 6, 6],
  ['wp', 8, 6],
]
