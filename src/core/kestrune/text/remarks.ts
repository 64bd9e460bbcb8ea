import type { Side } from '@/core/types'
import { dataText, type KestruneInfo } from '../info'
import { anyMove } from '../notation/patterns'
import { boardPattern } from '../position/position'

/** The last line of a list of moves that this application gives out begins so. */
export const MOVE_LIST_FOOTER = '使用Qivora分析: '

/**
 * A move's number, its sign, and what stands for the first move of a pair where only the second follows:
 * "3. …… 马2进3". Whoever uses it looks for a move behind it.
 */
export const moveNumber =
  '(?:第\\s*)?([\\d０-９]{1,3}|[①-⑳]|[一二三四五六七八九十]{1,3}(?=、|\\s*回合))' +
  '(?:\\s*回合)?\\s?([.．、:：)）]?)([\\s.．…—-]*)'

const numerals = '〇一二三四五六七八九'

/** The value of a move's number in any writing. */
export function readNumber(written: string): number {
  if (!/[一二三四五六七八九十]/.test(written)) return Number(written.normalize('NFKC'))
  const [ones, tens] = written.split('十').toReversed()
  return numerals.indexOf(ones) + (tens === undefined ? 0 : 10 * (numerals.indexOf(tens) || 1))
}

const numberBehind = new RegExp(`(?:^|\\s|[，。；！？,;!?])${moveNumber}$`)
/** Who says the next move in a chat: "张三:", "张三 14:02:33" or "5/3/21, 2:02 PM - Lin Yue:". */
const speaker =
  /(?:^|\n) ?(?:[^\s:：，。]{1,12}[:：]|[^\n]{0,40}\d:\d\d(?:(?:\s[ap]m)? - [^\n:]{1,30}:)?)\s*$/i
const footer = new RegExp(`${MOVE_LIST_FOOTER}.*`)
const mover =
  /(?:[红紅黑](?:方|棋)?|[对對我]方)(?:再?走|[应應](?:以)?)?|[先后後]手[:：]|\b(?:red|black)\b/gi

const letter = /\p{L}/u

/** A sentence ends with each of these. */
export const SENTENCE_END = /[\n。！？!?；;]/

/** Whether a text says more than whose move it is. */
export function hasWords(text: string): boolean {
  return letter.test(text) && letter.test(text.replace(mover, ''))
}

const edge = '\\s，,、。.．…:：;；*！!？?'
/** One greedy run: a pattern that looks for the end of long blanks would try them from each place. */
const inner = new RegExp(`[^${edge}](?:[^]*[^\\s，,、])?`)

/** The remark between two moves, without the number of the second; "" when there is none. */
export function readRemark(text: string): string {
  // Most moves follow each other without a word.
  if (!letter.test(text)) return ''
  const remark = text
    .replace(footer, '')
    .replace(numberBehind, '')
    .replace(/[^\S\n]{2,}/g, ' ')
    .replace(speaker, '')
  const found = inner.exec(remark)?.[0] ?? ''
  return hasWords(found) && !isResult(found) ? found : ''
}

/** "（红胜）" says how the game ended. */
function isResult(remark: string): boolean {
  return dataText(remark.replace(/[\s()（）。.！!]/g, ''), 'result') !== '*'
}

/** A start position, with what it is called. */
const positionLine = new RegExp(`^.{0,20}${boardPattern}.*`, 'gm')

/** The line in front of the first move; "" where marks of a format stand there. */
export function readTitle(text: string): string {
  const own = text.replace(positionLine, '')
  const moveAt = own.search(new RegExp(anyMove, 'i'))
  const [line] = readRemark(own.slice(0, Math.max(0, moveAt))).split('\n', 1)
  return /[[<{]/.test(line) ? '' : line
}

const LONGEST_RESULT = 12

/** What the last words of a text say about its game: "车二进九 红胜". */
export function readFinalResult(text: string): KestruneInfo {
  const end = text.slice(-2 * LONGEST_RESULT).replace(/[\s()（）。.！!]+$/, '')
  for (let length = LONGEST_RESULT; length > 1; length--) {
    const result = dataText(end.slice(-length), 'result')
    const isDate =
      /[\d-]/.test(end.charAt(end.length - length - 1)) && /^\d/.test(end.slice(-length))
    if (result !== '*' && !isDate) return { result }
  }
  return {}
}

/**
 * Red's moves have Chinese numerals or capitals, black's other digits or small letters. Null where a sign
 * and a file name a pawn, as in "+7+1": both sides write that alike.
 */
export function writtenSide(move: string): Side | null {
  if (/^(?:p\.|[+\-=./]\d)/i.test(move)) return null
  const piece = /[a-z]/i.exec(move)?.[0]
  if (piece) return piece < 'a' ? 'w' : 'b'
  return /[1-9１-９]$/.test(move) ? 'b' : 'w'
}

/** Whether the writing allows that one side made the first move and the other the second. */
export function mayAnswer(first: string, second: string): boolean {
  const [side, other] = [writtenSide(first), writtenSide(second)]
  return side === null || other === null || side !== other
}
