import type { SkinDescriptor } from '@/services/skinRecord'
import type { BoardCropProps, GridWindow } from '../../boardPreview'
import { type BoardGeometry, boardLayout } from '../../geometry'
import type { SkinItem } from './skinItem'

/** Two pieces side by side, on a card and large. */
export const PIECE_CARD_WINDOW: Readonly<GridWindow> = {
  centerCol: 1.5,
  centerRow: 1,
  spanCols: 2.3,
  spanRows: 1.15,
}
export const PIECE_PREVIEW_WINDOW: Readonly<GridWindow> = {
  centerCol: 1.5,
  centerRow: 1,
  spanCols: 2.6,
  spanRows: 1.6,
}
/** The two don't touch. */
const WIDEST_PIECE = 0.93

export interface PreviewTarget {
  skin: SkinItem
  /** It is the skin in use, whose pictures are there already. */
  viaCurrent: boolean
}

/** The skin for the large picture: nothing is drawn large before its card is. */
export function choosePreviewTarget(options: {
  hoveredSkin: SkinItem | null
  selectedSkin: SkinItem | null
  currentSkin: SkinItem
  isArmed: (name: string) => boolean
}): PreviewTarget | null {
  const { hoveredSkin, selectedSkin, currentSkin, isArmed } = options
  const skin = hoveredSkin ?? selectedSkin
  if (!skin?.name) return null
  if (skin.name === currentSkin.name) return { skin: currentSkin, viaCurrent: true }
  return isArmed(skin.name) ? { skin, viaCurrent: false } : null
}

/** Pieces are compared at their own size, whatever size the user has chosen. */
export function piecePreviewGeometry(
  boardSkin: Pick<SkinDescriptor, 'params'>,
  pieceSkin: Pick<SkinDescriptor, 'params'>,
): BoardGeometry {
  const geometry = boardLayout(boardSkin, pieceSkin, 100)
  const widest = WIDEST_PIECE * Math.min(geometry.gridWidth, geometry.gridHeight)
  return { ...geometry, pieceWidth: Math.min(geometry.pieceWidth, widest) }
}

/** Whether two previews look the same, so that the second needn't be drawn. */
export function sameCropProps(a: BoardCropProps, b: BoardCropProps): boolean {
  const before: ReadonlyMap<string, unknown> = new Map(Object.entries(a))
  const entries = Object.entries(b)
  return (
    before.size === entries.length &&
    entries.every(([key, value]) => key === 'geometry' || before.get(key) === value) &&
    sameGeometry(a.geometry, b.geometry)
  )
}

const LENGTHS = [
  'offsetX',
  'offsetY',
  'gridWidth',
  'gridHeight',
  'pieceWidth',
  'imageScale',
  'imageDx',
  'imageDy',
] as const satisfies (keyof BoardGeometry)[]
const EDGES = ['x0', 'y0', 'x1', 'y1'] as const

function sameGeometry(a: BoardGeometry, b: BoardGeometry): boolean {
  return (
    LENGTHS.every((length) => a[length] === b[length]) &&
    EDGES.every((edge) => a.imageCrop?.[edge] === b.imageCrop?.[edge])
  )
}
