import { baseName, fileStem, isImagePath } from '@/core/archive/paths'
import { PIECE_ASSET_NAMES, type PieceAssetName } from '../skinAssets'

/** Which file of a pack is what. */
export interface XqbridgeFiles {
  ini: string | null
  /** All pieces in one picture. */
  sheet: string | null
  board: string | null
}

interface LooseFiles {
  pieces: Partial<Record<PieceAssetName, string>>
  board: string | null
  /** Pattern for under a transparent board. */
  back: string | null
}

export interface PxiangqiFiles extends LooseFiles {
  /** Marks of the last move. */
  from: string | null
  to: string | null
}

export interface QiyunFiles extends LooseFiles {
  /** Marks a selected piece and the last move. */
  mask: string | null
}

export function xqbridgeFiles(paths: readonly string[]): XqbridgeFiles {
  const find = (name: string) => paths.find((path) => baseName(path).toLowerCase() === name) ?? null
  return { ini: find('set.ini'), sheet: find('piece.bmp'), board: find('board.bmp') }
}

export function pxiangqiAssetMap(paths: readonly string[]): PxiangqiFiles {
  const find = pictureFinder(paths)
  return {
    pieces: findPieces(find, ['r', 'w']),
    board: find('board'),
    from: find('mask'),
    to: find('mask2'),
    back: find('back'),
  }
}

export function qiyunAssetMap(paths: readonly string[]): QiyunFiles {
  const find = pictureFinder(paths)
  return {
    pieces: findPieces(find, ['w', 'r']),
    board: find('board'),
    mask: find('mask'),
    back: find('background'),
  }
}

type PictureFinder = (stem: string) => string | null

function pictureFinder(paths: readonly string[]): PictureFinder {
  const pictures = paths.filter(isImagePath)
  return (stem) => pictures.find((path) => fileStem(path) === stem) ?? null
}

/** Red pieces have one of two letters in front; the first one wins. */
function findPieces(find: PictureFinder, redLetters: readonly string[]): LooseFiles['pieces'] {
  const pieces: LooseFiles['pieces'] = {}
  for (const asset of PIECE_ASSET_NAMES) {
    const [side, kind] = asset
    const stems = side === 'w' ? redLetters.map((letter) => letter + kind) : [asset]
    const path = stems.map(find).find((found) => found !== null)
    if (path) pieces[asset] = path
  }
  return pieces
}
