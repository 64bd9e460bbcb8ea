import { readBoard } from '@/core/board/position'
import { countMoves } from '@/core/kestrune/text/mainLine'

export interface RecordTextKind {
  kind: 'link' | 'dhtmlxq' | 'pgn' | 'fen' | 'chinese' | 'iccs' | 'wxf' | 'vietnamese' | 'unknown'
  /** 0 for what holds no moves, or none that can be counted at a glance. */
  moves: number
}

/** A longer text isn't looked at while somebody types. */
const LONGEST_TEXT = 200 * 1024

const PGN_TAG_LINE = /^[^\S\n]*\[[a-z]\w*[^\S\n]+"[^"\n]*"[^\S\n]*\]/im
const BOARD = /(?:^|[\s:：="'“‘])((?:[a-z1-9]{1,9}\/){9}[a-z1-9]{1,9})(?![a-z\d/])/gi
/** In the letters of all programs. */
const PIECES = Object.fromEntries([...'rnbakcpheRNBAKCPHE'].map((letter) => [letter, true]))

const number = '1-9１-９一二三四五六七八九'
const CHINESE_MOVE = new RegExp(
  '(?:' +
    `[车車俥伡马馬傌炮砲包相象仕士帅帥将將兵卒][${number}]|` +
    '[前中后後][车車俥伡马馬傌炮砲包相象仕士兵卒]|' +
    '[一二三四五][兵卒]' +
    `)[进進退平][${number}]`,
)
const COORDINATE_MOVE = /(?:^|[^a-z\d])[a-i]\d-?[a-i]\d(?![a-z\d])/gi
/** One of them may be anything, such as the pages "p2-5". */
const LETTER_MOVES =
  /(?:(?:^|[\s.,;:)])(?:[rnhbeakcp][1-9+.=-]|[+-][1-9])[+.=-][1-9](?!\w).*?){2}/is
const VIETNAMESE_MOVE = /(?:^|[\s.,;:)])(?:tg|[xmts])[1-9][./-][1-9](?![\w/])/i

/** Says what a pasted text seems to be, without reading it; null for one that is empty or too long. */
export function sniffRecordText(pasted: string): RecordTextKind | null {
  if (pasted.length > LONGEST_TEXT) return null
  const text = pasted.trim()
  if (!text) return null
  if (/^https?:\/\/\S/i.test(text)) return { kind: 'link', moves: 0 }
  if (/\[DhtmlXQ/i.test(text)) return { kind: 'dhtmlxq', moves: countDhtmlXqMoves(text) }
  const line = findLine(text)
  if (PGN_TAG_LINE.test(text)) return { kind: 'pgn', moves: line?.moves ?? 0 }
  const positionAt = findPosition(text)
  if (positionAt < 0) return line ?? { kind: 'unknown', moves: 0 }
  const [, moves = ''] = text.slice(positionAt).split(/\bmoves\b/i, 2)
  return { kind: 'fen', moves: count(moves, COORDINATE_MOVE) }
}

/** The notation of a text, and how many of its moves aren't just named by remarks. */
function findLine(text: string): RecordTextKind | null {
  if (CHINESE_MOVE.test(text)) return { kind: 'chinese', moves: countMoves(text, 'Chinese') }
  if (text.search(COORDINATE_MOVE) >= 0) {
    const joined = text.replace(/([a-i]\d)-(?=[a-i]\d)/gi, '$1')
    return { kind: 'iccs', moves: countMoves(joined, 'Node') }
  }
  if (VIETNAMESE_MOVE.test(text)) {
    return { kind: 'vietnamese', moves: countMoves(text, 'Vietnamese') }
  }
  return LETTER_MOVES.test(text) ? { kind: 'wxf', moves: countMoves(text, 'WXF') } : null
}

function findPosition(text: string): number {
  for (const { 1: board, index } of text.matchAll(BOARD)) {
    if (readBoard(board, PIECES, () => {})) return index
  }
  return -1
}

function countDhtmlXqMoves(text: string): number {
  const [, after = ''] = text.split(/\[DhtmlXQ_movelist\]/i, 2)
  const end = after.search(/\[\/DhtmlXQ_movelist\]/i)
  return end < 0 ? 0 : Math.floor(count(after.slice(0, end), /\d/g) / 4)
}

function count(text: string, pattern: RegExp): number {
  return text.match(pattern)?.length ?? 0
}
