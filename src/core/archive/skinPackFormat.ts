import { baseName, fileStem, isImagePath } from './paths'

/** "ours" is the application's own pack; the others come from other programs. */
export type SkinPackFormat = 'ours' | 'xqbridge' | 'qiyun' | 'pxiangqi'

/** Tells from the paths of one folder whether they are a skin; null when they aren't. */
export function detectSkinPackFormat(paths: readonly string[]): SkinPackFormat | null {
  const names = new Set(paths.map((path) => baseName(path).toLowerCase()))
  if (names.has('skin.json')) return 'ours'
  if (names.has('set.ini') && names.has('piece.bmp')) return 'xqbridge'
  if (names.has('skin.txt')) return 'qiyun'
  const isBoardOrPiece = (path: string) => /^(?:board|[rwb][rnbakcp])$/.test(fileStem(path))
  return paths.filter(isImagePath).some(isBoardOrPiece) ? 'pxiangqi' : null
}
