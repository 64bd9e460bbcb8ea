/*
 * Converts between XQF files and move trees. Reading checks the length, takes the keys from the
 * header, undoes them on the piece squares and passes the position on with the move records.
 * Version 11 is the threshold for keys, and also the one version whose piece order is tested.
 * Writing fills in the header first, then appends the records of the tree.
 */
import { ByteWriter } from '@/core/byteWriter'
import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo } from './info'
import { mirrorTree } from './mirrorTree'
import { SLOT_LETTERS } from './pieceSlots'
import { trustedFen } from './positionText'
import { readResult, resultCode } from './storedResult'
import { readStoredGame } from './storedTree'
import {
  readXqfTexts,
  writeXqfHeader,
  writeXqfTexts,
  XQF_Header,
  XQF_HEADER_SIZE,
  XQF_OFF_BOARD,
  type XqfHeader,
  xqfToSquare,
} from './xqfHeader'
import { noXqfKeys, xqfKeys, type XqfKeys } from './xqfKeys'
import { readXqfRecords, writeXqfRecords } from './xqfRecords'

const FIRST_KEYED_VERSION = 11
const RESULT = 51

export { XQF_Header }

export function XQF_Key(header: XqfHeader): XqfKeys {
  if (header.Version < FIRST_KEYED_VERSION) return noXqfKeys
  const { KeySum, KeyXYp, KeyXYf, KeyXYt, KeyMask, KeyOr } = header
  return xqfKeys(KeySum, KeyXYp, KeyXYf, KeyXYt, KeyMask, KeyOr)
}

export function binaryToInfo_XQF(bytes: Uint8Array): KestruneInfo {
  if (bytes.length < XQF_HEADER_SIZE) return {}
  return { ...readXqfTexts(bytes), result: readResult(XQF_Header(bytes).PlayResult) }
}

/** Reads the tree as far as it goes; a file that ends inside its header gives null. */
export function binaryToNode_XQF(bytes: Uint8Array): PlainMoveNode | null {
  if (bytes.length < XQF_HEADER_SIZE) return null
  const header = XQF_Header(bytes)
  const keys = XQF_Key(header)
  // Half the step count, rounded down, is the move number: 7 gives 3, while 0 and 1 both give 1.
  const position = {
    board: readBoard(header, keys),
    isBlack: header.WhoPlay === 1,
    moveNumber: header.PlayStepNo >> 1 || 1,
  }
  const isKeyed = header.Version >= FIRST_KEYED_VERSION
  return readStoredGame(position, readXqfRecords(bytes, keys, isKeyed))
}

/** Writes a whole tree; the default child keeps its place, since the format has no mark for it. */
export function nodeToBinary_XQF(
  root: PlainMoveNode,
  info: KestruneInfo = {},
  mirrored = false,
): Uint8Array<ArrayBuffer> {
  const tree = mirrored ? mirrorTree(root) : root
  const header = writeXqfHeader(trustedFen(tree.fen ?? ''))
  writeXqfTexts(header, info)
  header[RESULT] = resultCode(info.result)
  const out = new ByteWriter(header)
  writeXqfRecords(tree, false, out, xqfKeys(0, 0, 0, 0, 0, [0, 0, 0, 0]))
  return out.toBytes()
}

/** Some programs write version 11 without moving the pieces to other slots. */
function readBoard(header: XqfHeader, { XYp }: XqfKeys): string[] {
  if (header.Version < FIRST_KEYED_VERSION) return placePieces(header.QiziXY, XYp, 0)
  // The slots are shifted by one more than the key: with XYp 3 the first square belongs to slot 4.
  const board = placePieces(header.QiziXY, XYp, XYp + 1)
  // Only version 11 is tried in both orders. If neither puts the kings at home, the shifted board
  // stands.
  if (header.Version > FIRST_KEYED_VERSION || hasKingsAtHome(board)) return board
  const unturned = placePieces(header.QiziXY, XYp, 0)
  return hasKingsAtHome(unturned) ? unturned : board
}

function placePieces(squares: Uint8Array, key: number, turn: number): string[] {
  const board = Array.from({ length: 90 }, () => '*')
  for (const [index, square] of squares.entries()) {
    // The mask wraps a negative difference back into a byte: 5 less a key of 10 gives 251.
    const code = (square - key) & 255
    const letter = SLOT_LETTERS[(index + turn) % SLOT_LETTERS.length]
    // A code from the limit upwards puts no piece on the board. Where two pieces share a square,
    // the later slot wins.
    if (code < XQF_OFF_BOARD) board[xqfToSquare(code)] = letter
  }
  return board
}

function hasKingsAtHome(board: readonly string[]): boolean {
  const isInPalace = (king: string, firstRow: number) => {
    // A missing king gives -1, hence row -1, which fails either palace test.
    const square = board.indexOf(king)
    const [row, file] = [Math.floor(square / 9), square % 9]
    return row >= firstRow && row < firstRow + 3 && file >= 3 && file <= 5
  }
  return isInPalace('k', 0) && isInPalace('K', 7)
}
