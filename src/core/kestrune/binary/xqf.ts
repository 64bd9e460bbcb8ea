import { ByteWriter } from '@/core/byteWriter'
import { readU32 } from '@/core/littleEndian'
import { defaultFirst } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo } from '../info'
import { i2b } from '../position/geometry'
import { mirrorTree } from '../position/mirror'
import { fenIsB, fenToArray, fillSlots, SLOT_LETTERS, trustedFen } from '../position/position'
import { cutGbk, gbkCharset, iconv2GBK, readGbkText } from './gbk'
import {
  CUT,
  listPlacedNodes,
  readResult,
  readStoredGame,
  resultCode,
  type StoredNode,
} from './storedTree'

/** Behind the header stands the move tree. */
const XQF_HEADER_SIZE = 1024

/** A square from here on means that the piece isn't on the board. */
export const XQF_OFF_BOARD = 90

const FIRST_KEYED_VERSION = 11
const WRITTEN_VERSION = 18

/** Offsets in the header. */
const PIECE_SQUARES = 16
const SIDE = 50
const RESULT = 51

interface TextField {
  offset: number
  /** Behind its length byte a text ends at the latest where the next field begins. */
  maxBytes: number
  key: keyof KestruneInfo
}

const textFields = {
  Title: { offset: 80, maxBytes: 127, key: 'title' },
  MatchName: { offset: 208, maxBytes: 63, key: 'event' },
  MatchTime: { offset: 272, maxBytes: 15, key: 'date' },
  MatchAddr: { offset: 288, maxBytes: 15, key: 'place' },
  RedPlayer: { offset: 304, maxBytes: 15, key: 'redname' },
  BlkPlayer: { offset: 320, maxBytes: 15, key: 'blackname' },
  // Only read.
  TimeRule: { offset: 336, maxBytes: 0, key: 'timerule' },
  RedTime: { offset: 400, maxBytes: 15, key: 'redtime' },
  BlkTime: { offset: 416, maxBytes: 15, key: 'blacktime' },
  RMKWriter: { offset: 464, maxBytes: 15, key: 'remark' },
  Author: { offset: 480, maxBytes: 15, key: 'author' },
} as const satisfies Record<string, TextField>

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
  const position = {
    board: readBoard(header, keys),
    isBlack: header.WhoPlay === 1,
    moveNumber: header.PlayStepNo >> 1 || 1,
  }
  const isKeyed = header.Version >= FIRST_KEYED_VERSION
  return readStoredGame(position, readXqfRecords(bytes, keys, isKeyed))
}

/** Writes a whole tree. The format has no mark for the main line: its first children are it. */
export function nodeToBinary_XQF(
  root: PlainMoveNode,
  info: KestruneInfo = {},
  mirrored = false,
): Uint8Array<ArrayBuffer> {
  const tree = mirrored ? mirrorTree(root) : root
  const header = writeXqfHeader(trustedFen(tree.fen ?? ''))
  writeXqfInfo(header, info)
  const out = new ByteWriter(header)
  writeXqfRecords(tree, false, out, xqfKeys(0, 0, 0, 0, 0, [0, 0, 0, 0]))
  return out.toBytes()
}

/** Some programs write version 11 without moving the pieces to other slots. */
function readBoard(header: XqfHeader, { XYp }: XqfKeys): string[] {
  if (header.Version < FIRST_KEYED_VERSION) return placePieces(header.QiziXY, XYp, 0)
  const board = placePieces(header.QiziXY, XYp, XYp + 1)
  if (header.Version > FIRST_KEYED_VERSION || hasKingsAtHome(board)) return board
  const unturned = placePieces(header.QiziXY, XYp, 0)
  return hasKingsAtHome(unturned) ? unturned : board
}

function placePieces(squares: Uint8Array, key: number, turn: number): string[] {
  const board = Array.from({ length: 90 }, () => '*')
  for (const [index, square] of squares.entries()) {
    const code = (square - key) & 255
    const letter = SLOT_LETTERS[(index + turn) % SLOT_LETTERS.length]
    if (code < XQF_OFF_BOARD) board[xqfToSquare(code)] = letter
  }
  return board
}

function hasKingsAtHome(board: readonly string[]): boolean {
  const isInPalace = (king: string, firstRow: number) => {
    const square = board.indexOf(king)
    const [row, file] = [Math.floor(square / 9), square % 9]
    return row >= firstRow && row < firstRow + 3 && file >= 3 && file <= 5
  }
  return isInPalace('k', 0) && isInPalace('K', 7)
}

type XqfHeader = ReturnType<typeof XQF_Header>

/** The header under the names that the format gives its fields; texts are left as bytes. */
export function XQF_Header(bytes: Uint8Array) {
  const part = (offset: number, length: number) => bytes.subarray(offset, offset + length)
  const text = ({ offset }: TextField) => part(offset + 1, bytes[offset])
  return {
    Version: bytes[2],
    KeyMask: bytes[3],
    KeyOr: part(8, 4),
    KeySum: bytes[12],
    KeyXYp: bytes[13],
    KeyXYf: bytes[14],
    KeyXYt: bytes[15],
    QiziXY: part(PIECE_SQUARES, 32),
    PlayStepNo: bytes[48] * 256 + bytes[49],
    WhoPlay: bytes[SIDE],
    PlayResult: bytes[RESULT],
    PlayNodes: part(52, 4),
    PTreePos: part(56, 4),
    Type: bytes[64],
    Title: text(textFields.Title),
    MatchName: text(textFields.MatchName),
    MatchTime: text(textFields.MatchTime),
    MatchAddr: text(textFields.MatchAddr),
    RedPlayer: text(textFields.RedPlayer),
    BlkPlayer: text(textFields.BlkPlayer),
    TimeRule: text(textFields.TimeRule),
    RedTime: text(textFields.RedTime),
    BlkTime: text(textFields.BlkTime),
    RMKWriter: text(textFields.RMKWriter),
    Author: text(textFields.Author),
  }
}

function readXqfTexts(bytes: Uint8Array): KestruneInfo {
  const info: KestruneInfo = {}
  for (const { offset, key } of Object.values(textFields)) {
    const text = readGbkText(bytes.subarray(offset + 1, offset + 1 + bytes[offset]))
    if (text) info[key] = text
  }
  return info
}

/** What a file says about its game stands in its header, and is never keyed. */
export function writeXqfInfo(header: Uint8Array, info: KestruneInfo): void {
  header[RESULT] = resultCode(info.result)
  for (const { offset, maxBytes, key } of Object.values(textFields)) {
    const text = cutGbk(xqfGbkEncode(info[key] ?? ''), maxBytes)
    header[offset] = text.length
    header.set(text, offset + 1)
  }
}

/** The header of a file whose squares aren't keyed; the pieces then stand one slot ahead. */
export function writeXqfHeader(
  fen: string,
  absentSquare = () => XQF_OFF_BOARD,
): Uint8Array<ArrayBuffer> {
  const header = new Uint8Array(XQF_HEADER_SIZE)
  header.set([0x58, 0x51, WRITTEN_VERSION])
  const { squares } = fillSlots(fenToArray(fen))
  for (let offset = 0; offset < squares.length; offset++) {
    const square = squares[(offset + 1) % squares.length]
    header[PIECE_SQUARES + offset] = square === undefined ? absentSquare() : squareToXqf(square)
  }
  header[SIDE] = fenIsB(fen) ? 1 : 0
  return header
}

/** Squares are numbered file by file from red's left, each file from red's back rank. */
function squareToXqf(boardIndex: number): number {
  return (boardIndex % 9) * 10 + 9 - Math.floor(boardIndex / 9)
}

function xqfToSquare(code: number): number {
  return (9 - (code % 10)) * 9 + Math.floor(code / 10)
}

const FROM_SHIFT = 24
const TO_SHIFT = 32
const RECORD_SIZE = 4

const HAS_NEXT = 0x80
const HAS_SIBLING = 0x40
const HAS_COMMENT = 0x20

/** Reads the tree's records; the first one is the start position's and names no move. */
function* readXqfRecords(
  file: Uint8Array,
  keys: XqfKeys,
  isKeyed: boolean,
): Generator<StoredNode | typeof CUT, void> {
  const records = decipher(file, keys)
  let at = 0
  while (at + RECORD_SIZE <= records.length) {
    const [from, to, flags] = records.subarray(at, at + RECORD_SIZE)
    let comment = ''
    at += RECORD_SIZE
    if (!isKeyed || (flags & HAS_COMMENT) > 0) {
      const length = at + 4 <= records.length ? readU32(records, at) - keys.RMK : -1
      if (length < 0) break
      comment = readGbkText(records.subarray(at + 4, at + 4 + length))
      at += 4 + length
      if (at > records.length) yield CUT
    }
    yield {
      move: nameSquare(from - FROM_SHIFT - keys.XYf) + nameSquare(to - TO_SHIFT - keys.XYt),
      comment,
      hasNext: (flags & (isKeyed ? HAS_NEXT : 0xf0)) > 0,
      hasSibling: (flags & (isKeyed ? HAS_SIBLING : 0x0f)) > 0,
    }
  }
  yield CUT
}

/** Appends the records of a subtree. The format ignores the lower five bits of the flags. */
export function writeXqfRecords(
  top: PlainMoveNode,
  siblingFollows: boolean,
  out: ByteWriter,
  keys: XqfKeys,
  fillFlags = () => 0,
): void {
  for (const { node, hasSibling } of listPlacedNodes(top, siblingFollows, defaultFirst)) {
    const comment = xqfGbkEncode(node.comment)
    const flags =
      (node.next.length > 0 ? HAS_NEXT : 0) |
      (hasSibling ? HAS_SIBLING : 0) |
      (comment.length > 0 ? HAS_COMMENT : 0)
    const [from, to] = moveSquares(node.move)
    const record = [from + FROM_SHIFT + keys.XYf, to + TO_SHIFT + keys.XYt, flags | fillFlags(), 0]
    for (const byte of record) writeKeyed(byte, out, keys)
    if (comment.length === 0) continue
    const length = comment.length + keys.RMK
    for (const shift of [0, 8, 16, 24]) writeKeyed(length >>> shift, out, keys)
    for (const byte of comment) writeKeyed(byte, out, keys)
  }
}

function writeKeyed(byte: number, out: ByteWriter, { F32 }: XqfKeys): void {
  out.writeByte(byte + F32[out.length % F32.length])
}

function decipher(file: Uint8Array, { F32 }: XqfKeys): Uint8Array {
  return file
    .subarray(XQF_HEADER_SIZE)
    .map((byte, at) => byte - F32[(XQF_HEADER_SIZE + at) % F32.length])
}

function nameSquare(shifted: number): string {
  const code = shifted & 255
  return String.fromCharCode(97 + Math.floor(code / 10)) + (code % 10)
}

/** The start position's record holds "XQ" where others hold their squares. */
function moveSquares(move?: string): [from: number, to: number] {
  if (move === undefined) return [0x58 - FROM_SHIFT, 0x51 - TO_SHIFT]
  const [from, to] = [i2b[move.slice(0, 2)], i2b[move.slice(2, 4)]]
  if (from === undefined || to === undefined) return [XQF_OFF_BOARD, XQF_OFF_BOARD]
  return [squareToXqf(from), squareToXqf(to)]
}

/** What the squares and the bytes of a keyed file are shifted by. */
interface XqfKeys {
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

const noXqfKeys: XqfKeys = { XYp: 0, XYf: 0, XYt: 0, RMK: 0, F32: mask.map(() => 0) }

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

/**
 * Writes a text for an XQF file. GBK has few Latin letters with marks: without them Vietnamese can still
 * be read. Every other character that it lacks becomes a question mark.
 */
export function xqfGbkEncode(text: string): Uint8Array {
  const { UTF82GBKCharset } = gbkCharset()
  return iconv2GBK(
    text.replace(/[^\0-\x7f€]/gu, (character) => {
      const hasCode = UTF82GBKCharset[character.codePointAt(0) ?? 0] !== undefined
      return hasCode ? character : withoutMarks(character)
    }),
  )
}

function withoutMarks(character: string): string {
  if (character === 'đ') return 'd'
  if (character === 'Đ') return 'D'
  const letter = character.normalize('NFD').replace(/\p{M}/gu, '')
  return /^[a-z]?$/i.test(letter) ? letter : '?'
}
