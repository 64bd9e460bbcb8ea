/** Geometry of a skin in units of the 500 × 550 reference board. */
export interface SkinParams {
  /** Boards: spacing of the file and rank lines, position of the first ones, factor on the piece width. */
  gridWidth?: number
  gridHeight?: number
  offsetX?: number
  offsetY?: number
  pieceScale?: number
  /** Pieces: width and placement of the picture on its point. */
  pieceWidth?: number
  imageScale?: number
  imageDx?: number
  imageDy?: number
  /** Skins may hold more values, which are kept as they are. */
  [key: string]: unknown
}

/** A chosen skin. The settings store it, and everything that draws a board reads it. */
export interface SkinDescriptor {
  /** "default" for a built-in skin, else the server's name or the id of a skin on this device. */
  name: string
  text: string
  description: string
  author: string
  ext: string
  params: SkinParams | null
  /** Folder of the pictures; null lets the name decide. */
  base: string | null
  /** Names of the pictures that the skin provides; null means the usual set. */
  assets: string[] | null
  /** The skin lives in this device's skin database. */
  local?: true
  /** Boards: the skin's own "to" picture turns as the mark of the last move. */
  toSpin?: true
}

export type SkinType = 'board' | 'piece'

/** A skin as the server or the skin database describes it; anything may be missing. */
export interface SkinRecord {
  name?: string
  text?: string
  title?: string
  description?: string
  author?: string
  ext?: string
  params?: SkinParams | null
  base?: string | null
  assets?: string[] | null
  local?: boolean
  toSpin?: boolean
}

export const DEFAULT_BOARD_SKIN_BASE = '/skins/board/default-v1/'
export const DEFAULT_PIECE_SKIN_BASE = '/skins/piece/default-v1/'
export const LOCAL_SKIN_BASE = '/skins-local/'

export const DEFAULT_SKIN_PARAMS = {
  board: { gridWidth: 53.7, gridHeight: 53.7, offsetX: 33, offsetY: 33, pieceScale: 1 },
  piece: { pieceWidth: 50 },
} as const satisfies Record<SkinType, SkinParams>

export function toSkinDescriptor(skin: SkinRecord): SkinDescriptor {
  return {
    name: skin.name ?? '',
    text: skin.text || skin.title || '',
    description: skin.description ?? '',
    author: skin.author ?? '',
    ext: skin.ext ?? '',
    params: skin.params ?? null,
    base: skin.base ?? null,
    assets: Array.isArray(skin.assets) ? skin.assets : null,
    ...(skin.local ? { local: true } : {}),
    ...(skin.toSpin ? { toSpin: true } : {}),
  }
}

export function isLocalSkinBase(base: unknown): boolean {
  return typeof base === 'string' && base.startsWith(LOCAL_SKIN_BASE)
}

/** The setting that holds the chosen skin. */
export function skinSettingKey(type: SkinType): 'boardSkin' | 'pieceSkin' {
  return type === 'board' ? 'boardSkin' : 'pieceSkin'
}
