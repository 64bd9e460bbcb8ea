/*
 * Holds the byte offsets by which records are read and written. The version byte picks one of two
 * layouts, which differ in where the texts, the result and the position block stand. Inside the
 * position block the offsets are the same for both, so a place there is the layout's position plus
 * the block's offset.
 */
import type { KestruneInfoKey } from './info'

export const CBR_MAGIC = 'CCBridge Record'
export const CBR_VERSION = 19
export const CBR_ID = 20
export const CBR_ID_SIZE = 16

/** Texts are UTF-16 and end with a zero unit or with their field. */
export interface CbrTextField {
  key: KestruneInfoKey
  offset: number
  size: number
}

/** Offsets count from the position block. */
export interface CbrLayout {
  texts: readonly CbrTextField[]
  result: number
  position: number
}

/**
 * The board takes 90 bytes, one for each square, and boardEnd is exclusive. In version 2 the board
 * starts at 2112 + 8 = 2120.
 */
export const positionBlock = { side: 0, moveNumber: 4, board: 8, boardEnd: 98, records: 102 }

const version1: CbrLayout = {
  texts: [
    { key: 'title', offset: 52, size: 128 },
    { key: 'event', offset: 564, size: 64 },
    { key: 'round', offset: 628, size: 64 },
    { key: 'group', offset: 692, size: 32 },
    { key: 'table', offset: 724, size: 32 },
    { key: 'date', offset: 756, size: 64 },
    { key: 'place', offset: 820, size: 64 },
    { key: 'red', offset: 948, size: 64 },
    { key: 'redteam', offset: 1012, size: 64 },
    { key: 'redtime', offset: 1076, size: 64 },
    { key: 'redrating', offset: 1140, size: 32 },
    { key: 'black', offset: 1172, size: 64 },
    { key: 'blackteam', offset: 1236, size: 64 },
    { key: 'blacktime', offset: 1300, size: 64 },
    { key: 'blackrating', offset: 1364, size: 32 },
    { key: 'remark', offset: 1396, size: 64 },
    { key: 'author', offset: 1524, size: 64 },
  ],
  result: 1820,
  position: 1856,
}

/**
 * Fields up to blackrating stand 128 bytes later than in version 1. The judge and record fields
 * add another 128, so remark and everything behind it stand 256 later. The CBR reader compares
 * layouts with this very object, so a copy would not count as version 2.
 */
export const version2: CbrLayout = {
  texts: [
    { key: 'title', offset: 180, size: 128 },
    { key: 'event', offset: 692, size: 64 },
    { key: 'round', offset: 756, size: 64 },
    { key: 'group', offset: 820, size: 32 },
    { key: 'table', offset: 852, size: 32 },
    { key: 'date', offset: 884, size: 64 },
    { key: 'place', offset: 948, size: 64 },
    { key: 'red', offset: 1076, size: 64 },
    { key: 'redteam', offset: 1140, size: 64 },
    { key: 'redtime', offset: 1204, size: 64 },
    { key: 'redrating', offset: 1268, size: 32 },
    { key: 'black', offset: 1300, size: 64 },
    { key: 'blackteam', offset: 1364, size: 64 },
    { key: 'blacktime', offset: 1428, size: 64 },
    { key: 'blackrating', offset: 1492, size: 32 },
    { key: 'judge', offset: 1524, size: 64 },
    { key: 'record', offset: 1588, size: 64 },
    { key: 'remark', offset: 1652, size: 64 },
    { key: 'author', offset: 1780, size: 64 },
  ],
  result: 2076,
  position: 2112,
}

export function cbrLayout(record: Uint8Array): CbrLayout | undefined {
  // Version 1 gives index 0. A version byte of 0, one above 2 or a record too short to have one
  // finds no entry and gives undefined.
  return [version1, version2][record[CBR_VERSION] - 1]
}

/** The size of a record that holds nothing but a start position without comment. */
export function minCbrSize(record: Uint8Array): number {
  // An unknown version is measured as version 2, which gives 2112 + 102 + 4 = 2218 bytes; version
  // 1 gives 1962.
  const { position } = cbrLayout(record) ?? version2
  return position + positionBlock.records + 4
}
