import { readU16, readU32 } from '@/core/littleEndian'
import { SkinPackError } from '@/core/archive/skinPackError'
import type { Size } from '../../imagePixels'
import { PIECE_ASSET_NAMES } from '../skinAssets'
import type { SetIni, SpriteCell } from './setIni'

/** What a sheet of pieces shows, from left to right. */
export const SPRITE_CELL_ORDER = [...PIECE_ASSET_NAMES, 'selection'] as const

/** A second row on the sheet holds the opacity of each picture, as its brightness. */
export function spriteCells(
  { PieceWidth: w, PieceHeight: h }: SetIni,
  sheetWidth: number,
  sheetHeight: number,
): SpriteCell[] {
  if (sheetWidth < SPRITE_CELL_ORDER.length * w || sheetHeight < h) {
    throw new SkinPackError('bad-sprite', 'piece.bmp 尺寸与 Set.ini 对不上')
  }
  const hasMasks = sheetHeight >= 2 * h
  return SPRITE_CELL_ORDER.map((asset, index) => {
    const x = index * w
    return { asset, x, y: 0, w, h, mask: hasMasks ? { x, y: h } : null }
  })
}

/** Null for anything but a BMP. */
export function bmpSize(bytes: Uint8Array): Size | null {
  if (bytes.length < 26 || bytes[0] !== 0x42 || bytes[1] !== 0x4d) return null
  const isOldHeader = readU32(bytes, 14) === 12
  return isOldHeader
    ? { width: readU16(bytes, 18), height: readU16(bytes, 20) }
    : { width: readSigned(bytes, 18), height: readSigned(bytes, 22) }
}

/** A negative height says that the rows begin at the top. */
function readSigned(bytes: Uint8Array, at: number): number {
  return Math.abs(readU32(bytes, at) | 0)
}
