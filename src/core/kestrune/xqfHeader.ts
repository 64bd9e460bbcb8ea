import type { KestruneInfo } from './info'
import { cutGbk, readGbkText } from './gbkText'
import { fillSlots } from './pieceSlots'
import { fenIsB, fenToArray } from './position'
import { xqfGbkEncode } from './xqfGbk'

/** Behind the header stands the move tree. */
export const XQF_HEADER_SIZE = 1024

/** A square from here on means that the piece isn't on the board. */
export const XQF_OFF_BOARD = 90

const WRITTEN_VERSION = 18
const PIECE_SQUARES = 16
const SIDE = 50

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

export type XqfHeader = ReturnType<typeof XQF_Header>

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
    PlayResult: bytes[51],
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

export function readXqfTexts(bytes: Uint8Array): KestruneInfo {
  const info: KestruneInfo = {}
  for (const { offset, key } of Object.values(textFields)) {
    const text = readGbkText(bytes.subarray(offset + 1, offset + 1 + bytes[offset]))
    if (text) info[key] = text
  }
  return info
}

export function writeXqfTexts(header: Uint8Array, info: KestruneInfo): void {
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
export function squareToXqf(boardIndex: number): number {
  return (boardIndex % 9) * 10 + 9 - Math.floor(boardIndex / 9)
}

export function xqfToSquare(code: number): number {
  return (9 - (code % 10)) * 9 + Math.floor(code / 10)
}
