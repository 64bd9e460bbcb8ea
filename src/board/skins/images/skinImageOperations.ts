import type { BoardGrid, GridEdges } from '@/core/grid/detectBoardGrid'
import type { SkinParams } from '@/services/skinRecord'
import type { Size } from '../../imagePixels'
import type { PieceDisc } from '../../pieceDisc'
import type { SkinExt } from '../localSkin'
import type { PieceShadow } from '../pieceShadow'
import type { SetIni, SpriteCell } from '../packs/setIni'

/** A picture cut to its content, in a square. */
export interface SquareImage {
  blob: Blob
  /** Longer side of the content, and of the whole picture, before it was scaled. */
  trimmedSide: number
  originalSide: number
}

export interface BoardImageOptions {
  ext: SkinExt
  /** Pattern that is laid under a transparent board. */
  back?: Blob | null
  /** Tells where the lines are; without it they are searched for. */
  ini?: SetIni | null
  template?: 'qiyun' | null
}

/** A board picture, cut and scaled around its lines. */
export interface BoardImage extends Size {
  blob: Blob
  params: SkinParams
  /** The outermost lines in the picture as it came. */
  grid: GridEdges
  confidence: number
  gridSource: BoardGrid['source']
  composited: boolean
  sourceWidth: number
  sourceHeight: number
}

export interface ThumbnailOptions {
  max?: number
  crop?: { x: number; y: number; w: number; h: number } | null
  mask?: { x: number; y: number } | null
}

/** What can be done with the pictures of a skin, in a worker or on the page. */
export interface SkinImageOperations {
  canEncodeWebp: () => Promise<boolean>
  /** With a disc, a piece is as large in its picture, and stands where that does. */
  processSquareImage: (
    blob: Blob,
    ext: SkinExt,
    max?: number,
    disc?: PieceDisc | null,
  ) => Promise<SquareImage>
  processSpriteSheet: (
    blob: Blob,
    cells: readonly SpriteCell[],
    ext: SkinExt,
  ) => Promise<(SquareImage & { asset: string })[]>
  processBoardImage: (blob: Blob, options: BoardImageOptions) => Promise<BoardImage>
  makeThumbnail: (blob: Blob, options?: ThumbnailOptions) => Promise<Blob>
  reencode: (blob: Blob, ext: SkinExt) => Promise<Blob>
  imageSize: (blob: Blob) => Promise<Size>
  pieceDiscOfBlob: (blob: Blob) => Promise<PieceDisc | null>
  addPieceShadow: (
    blob: Blob,
    shadow: PieceShadow | null,
    ext: SkinExt,
  ) => Promise<{ blob: Blob; scale: number }>
}

export type OperationName = keyof SkinImageOperations
export type OperationArguments<Name extends OperationName> = Parameters<SkinImageOperations[Name]>
export type OperationResult<Name extends OperationName> = Awaited<
  ReturnType<SkinImageOperations[Name]>
>

export interface SkinImageRunner {
  run: <Name extends OperationName>(
    name: Name,
    ...args: OperationArguments<Name>
  ) => Promise<OperationResult<Name>>
  /** Ends the worker; whoever still waits is told "disposed". A later `run` starts anew. */
  dispose: () => void
  /** Where there is no worker, or it broke, the page does the work. */
  readonly usesWorker: boolean
}

export type SkinImageWork = Pick<SkinImageRunner, 'run'>
