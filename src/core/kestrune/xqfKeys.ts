/** What the squares and the bytes of a keyed file are shifted by. */
export interface XqfKeys {
  /** Squares of the pieces, of moves' first squares and of their last ones. */
  XYp: number
  XYf: number
  XYt: number
  /** Lengths of comments. */
  RMK: number
  /** Every byte behind the header, by its place in the file. */
  F32: readonly number[]
}

/** The format fixes this text. */
const mask = Array.from('[(C) Copyright Mr. Dong Shiwei.]', (character) => character.charCodeAt(0))

export const noXqfKeys: XqfKeys = { XYp: 0, XYf: 0, XYt: 0, RMK: 0, F32: mask.map(() => 0) }

export function xqfKeys(
  KeySum: number,
  KeyXYp: number,
  KeyXYf: number,
  KeyXYt: number,
  KeyMask: number,
  KeyOr: ArrayLike<number>,
): XqfKeys {
  const XYp = mix(KeyXYp, KeyXYp)
  const XYf = mix(KeyXYf, XYp)
  const XYt = mix(KeyXYt, XYf)
  const keys = [KeySum, KeyXYp, KeyXYf, KeyXYt].map((key, index) => (key & KeyMask) | KeyOr[index])
  return {
    XYp,
    XYf,
    XYt,
    RMK: ((KeySum * 256 + KeyXYp) % 32000) + 767,
    F32: mask.map((code, index) => code & keys[index % 4]),
  }
}

function mix(key: number, factor: number): number {
  return ((key * key * 54 + 221) * factor) % 256
}
