import type { SkinDescriptor } from '@/services/skinRecord'
import { Telemetry } from '@/services/telemetry'
import { type PieceSide, coveredPieceImage } from './coveredPieceImage'
import type { Picture } from './imagePixels'
import { loadPicture } from './loadPicture'
import { detectBoardContent } from './skins/boardContent'
import {
  BOARD_ASSET_NAMES,
  type BoardAssetName,
  FALLBACK_SKIN_BASE,
  FALLBACK_SKIN_EXT,
  boardSkinAssets,
  skinAssetUrl,
  skinBaseUrl,
} from './skins/skinAssets'

/**
 * What a board draws, by key: letters of a position text for pieces (upper case is red, "X" and "x"
 * lie face down), names for the board and its marks.
 */
export type BoardImages = ReadonlyMap<string, Picture>

export interface BoardImageRequest {
  boardSkin: SkinDescriptor
  pieceSkin: SkinDescriptor
  /** The game has face-down pieces. */
  covered: boolean
}

export interface LoadedBoard {
  images: BoardImages
  /** Some picture is the placeholder. */
  incomplete: boolean
  /** Address of the board's picture when it is the skin's own. */
  boardContentUrl: string | null
}

interface ImageSource {
  url: string
  fallbackUrl?: string
}

interface LoadedImage {
  image: Picture
  usedFallback: boolean
}

const PIECE_KEYS = [...'rnbakcpRNBAKCP']
const MARKS = BOARD_ASSET_NAMES.filter((name) => name !== 'board')
const COVERED_SIDES = [
  { side: 'w', key: 'X', king: 'K' },
  { side: 'b', key: 'x', king: 'k' },
] as const

let placeholder: HTMLCanvasElement | undefined

/** Stands in for a picture that didn't load: drawn at any size it leaves the place empty. */
export function placeholderImage(): HTMLCanvasElement {
  if (!placeholder) {
    placeholder = document.createElement('canvas')
    placeholder.width = 1
    placeholder.height = 1
  }
  return placeholder
}

/**
 * The board and its pieces: enough to play. Never fails: what can't be loaded becomes the placeholder.
 * `isCurrent` ends a load that nobody waits for.
 */
export async function loadBoardImages(
  { boardSkin, pieceSkin, covered }: BoardImageRequest,
  isCurrent: () => boolean,
): Promise<LoadedBoard | null> {
  const images = new Map<string, Picture>()
  const loadPiece = async (key: string) => {
    const loaded = await tryLoad(pieceSource(pieceSkin, pieceImageName(key)))
    if (loaded) images.set(key, loaded.image)
  }
  const source = boardSource(boardSkin, 'board')
  const [board] = await Promise.all([tryLoad(source), ...PIECE_KEYS.map(loadPiece)])
  if (!isCurrent()) return null

  const isOwnBoard = !!board && !board.usedFallback && boardSkinAssets(boardSkin).has('board')
  if (board) images.set('board', board.image)
  if (isOwnBoard) detectBoardContent(source.url, board.image)

  if (covered) {
    for (const { side, key, king } of COVERED_SIDES) {
      const image = await loadCovered(pieceSkin, side, images.get(king))
      if (!isCurrent()) return null
      if (image) images.set(key, image)
    }
  }
  const incomplete = fillMissing(images, [...PIECE_KEYS, 'board', ...(covered ? ['X', 'x'] : [])])
  return { images, incomplete, boardContentUrl: isOwnBoard ? source.url : null }
}

/**
 * What a board shows only once something has happened on it, each picture as soon as it is there. Answers whether one
 * is the placeholder.
 */
export async function loadBoardMarks(
  skin: SkinDescriptor,
  show: (images: BoardImages) => void,
): Promise<boolean> {
  const loadMark = async (name: BoardAssetName) => {
    const images = new Map<string, Picture>()
    const loaded = await tryLoad(boardSource(skin, name))
    if (loaded) images.set(name, loaded.image)
    const isMissing = fillMissing(images, [name])
    show(images)
    return isMissing
  }
  return (await Promise.all(MARKS.map(loadMark))).includes(true)
}

/** Answers whether something was missing. */
function fillMissing(images: Map<string, Picture>, keys: readonly string[]): boolean {
  const missing = keys.filter((key) => !images.has(key))
  for (const key of missing) {
    console.warn(`[ChessBoard] No picture for "${key}"`)
    images.set(key, placeholderImage())
  }
  return missing.length > 0
}

/** "K" is "wk", "r" is "br". */
export function pieceImageName(key: string): string {
  const kind = key.toLowerCase()
  return `${key === kind ? 'b' : 'w'}${kind}`
}

function pieceSource(skin: SkinDescriptor, name: string): ImageSource {
  return {
    url: skinAssetUrl(skinBaseUrl('piece', skin), name, skin.ext),
    fallbackUrl: skinAssetUrl(FALLBACK_SKIN_BASE, name, FALLBACK_SKIN_EXT),
  }
}

/** Only a picture of the skin's own has a fallback behind it. */
function boardSource(skin: SkinDescriptor, name: BoardAssetName): ImageSource {
  const assets = boardSkinAssets(skin)
  const lendsBoard = name === 'board_plain' && !assets.has(name)
  const ownName = lendsBoard ? 'board' : name
  const fallbackUrl = skinAssetUrl(FALLBACK_SKIN_BASE, name, FALLBACK_SKIN_EXT)
  if (!assets.has(ownName)) return { url: fallbackUrl }
  return { url: skinAssetUrl(skinBaseUrl('board', skin), ownName, skin.ext), fallbackUrl }
}

async function loadCovered(
  skin: SkinDescriptor,
  side: PieceSide,
  king: Picture | undefined,
): Promise<Picture | undefined> {
  const name = `${side}x`
  if (!skin.assets?.includes(name)) return coveredPieceImage(side, king)
  const url = skinAssetUrl(skinBaseUrl('piece', skin), name, skin.ext)
  return (await tryLoad({ url }))?.image
}

async function tryLoad({ url, fallbackUrl }: ImageSource): Promise<LoadedImage | undefined> {
  try {
    return { image: await loadPicture(url), usedFallback: false }
  } catch (error) {
    if (fallbackUrl) {
      const image = await loadPicture(fallbackUrl).catch(() => undefined)
      if (image) return { image, usedFallback: true }
    }
    const message = `Failed to load image: ${url}`
    Telemetry.report('fatal', 'image', message, { url })
    console.error(message, error)
    return undefined
  }
}
