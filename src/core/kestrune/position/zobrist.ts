import { fenIsB, fenToArray } from './position'
import { packedKeys, redKey } from './zobristKeys'

/** 64 bits as 16 digits from 0 to 15, the highest first. */
type Key = readonly number[]

export const ZobristPiece: Readonly<Partial<Record<string, number>>> = Object.fromEntries(
  [...'KABNRCPkabnrcp'].map((letter, piece) => [letter, piece]),
)

/** The key of a piece on a square stands at piece × 90 + board index; nothing where it can't stand. */
export const ZobristTable: readonly (Key | undefined)[] = packedKeys
  .trim()
  .split(/\s+/)
  .flatMap((item) =>
    item.length === 16 ? [toKey(item)] : Array.from({ length: Number(item) }, () => undefined),
  )

/** Mixed in with red to move. */
export const ZobristRed: Key = toKey(redKey)
export const ZobristBlack: Key = ZobristRed.map(() => 0)

/** Tells positions apart by their pieces and the side to move. A piece on an impossible square throws. */
export function ZobristKey(fen: string): string {
  let key = fenIsB(fen) ? ZobristBlack : ZobristRed
  for (const [index, letter] of fenToArray(fen).entries()) {
    const piece = ZobristPiece[letter]
    if (piece === undefined) continue
    const square = ZobristTable[90 * piece + index]
    if (!square) throw new Error(`No position key: ${letter} can't stand there`)
    key = key.map((digit, place) => digit ^ square[place])
  }
  return key.map((digit) => digit.toString(16)).join('')
}

function toKey(text: string): Key {
  return Array.from(text, (digit) => Number.parseInt(digit, 16))
}
