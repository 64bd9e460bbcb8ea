import { anyMove } from '../notation/patterns'
import { boardPattern } from '../position/position'
import type { PgnPiece } from './pgnPieces'
import { hasWords, readRemark } from './remarks'

interface Note {
  at: number
  end: number
  comment: string
  /** Not marked as a comment: in front of the first move it belongs to a title. */
  isRemark?: boolean
}

/** The text of a game, and the same text with blanks for all that holds none of its moves. */
export interface GameText {
  whole: string
  moves: string
  notes: readonly Note[]
}

/** Copied from the source of a page. */
const markup = /<\/?[a-z][^<>]{0,200}>|&nbsp;/gi
/**
 * Marks and scores would pass for the number of the move behind them: "$1", "+0.32/18", "-15", and so would
 * the seconds in a table's column.
 */
const figures =
  /\$\d{1,3}|(?:^|\s)(?:[+-]?\d{1,4}\.\d{1,3}(?:\/\d{1,3})?|[+-]\d{1,5})(?!\S)|(\t\d{1,4})(?=\t|$)/gm

/** In the Vietnamese notation the pawn in the middle of file 4 goes ahead by "-4.1", which no score is there. */
const vietnamese = /(?:^|\s)(?:TG|[XMT])[1-9][./-][1-9]/i
const middlePawn = /^\s?-[1-9]\.[1-9]$/

function withoutFigures(text: string): string {
  const isVietnamese = vietnamese.test(text)
  return text.replace(figures, (figure: string, column: string | undefined, at: number) => {
    if (isVietnamese && middlePawn.test(figure)) return figure
    // The first column of a table numbers its moves.
    const isNumber = column !== undefined && !/\S/.test(text.charAt(at - 1))
    return isNumber ? figure : figure.replace(/\S/g, ' ')
  })
}

export function readGameText(pieces: readonly PgnPiece[]): GameText {
  const notes: Note[] = []
  let at = 0
  const texts = pieces.map((piece) => {
    const end = at + piece.text.length
    if (piece.kind === 'comment') notes.push({ at, end, comment: piece.comment })
    const isRemark = piece.kind === 'remark' && /^\[\p{Lo}/u.test(piece.text)
    if (isRemark) notes.push({ at, end, comment: piece.text.slice(1, -1), isRemark })
    at = end
    return piece.kind === 'moves'
      ? withoutFigures(piece.text.replace(markup, blank))
      : blank(piece.text)
  })
  return {
    whole: pieces.map(({ text }) => text).join(''),
    moves: texts.join('').replace(new RegExp(boardPattern, 'g'), blank),
    notes,
  }
}

/**
 * Takes out what stands in parentheses, on one line or over several; a single one stays. A remark
 * becomes a note, a variation is left out.
 */
export function withoutParentheses(
  { whole, moves, notes }: GameText,
  parentheses: RegExp,
): GameText {
  const pairs = findPairs(moves, parentheses)
  const kept: string[] = []
  const remarks: Note[] = []
  let from = 0
  for (const { at, end } of pairs) {
    const inside = moves.slice(at, end)
    kept.push(moves.slice(from, at), blank(inside))
    from = end
    const isRemark = hasWords(inside.replace(new RegExp(anyMove, 'gi'), ' '))
    const comment = isRemark ? readRemark(whole.slice(at + 1, end - 1)) : ''
    if (comment) remarks.push({ at, end, comment, isRemark: true })
  }
  const text = kept.join('') + moves.slice(from)
  // Blanks mark the place of a note as well, but no longer in a variation.
  const outside = notes.filter(({ at }) => !isInside(pairs, at))
  return { whole, moves: text, notes: [...outside, ...remarks].toSorted((a, b) => a.at - b.at) }
}

/** Reads the notes and remarks between two places. Both must rise from call to call. */
export function noteReader({ moves, notes }: GameText) {
  let next = 0
  return (from: number, to: number, isBehindMove: boolean): string => {
    const parts: string[] = []
    let at = from
    const addRemark = (end: number) => {
      // What leads to the first move is a title.
      if (isBehindMove) parts.push(readRemark(moves.slice(at, end)))
    }
    for (; next < notes.length && notes[next].at < to; next++) {
      const note = notes[next]
      addRemark(note.at)
      if (isBehindMove || !note.isRemark) parts.push(note.comment)
      at = note.end
    }
    addRemark(to)
    return parts.filter(Boolean).join('\n')
  }
}

function blank(text: string): string {
  return text.replace(/[^\n]/g, ' ')
}

interface Pair {
  at: number
  end: number
}

/** Where the outermost pairs of parentheses stand. */
function findPairs(text: string, parentheses: RegExp): Pair[] {
  const open: number[] = []
  const pairs: Pair[] = []
  for (const { 0: parenthesis, index } of text.matchAll(parentheses)) {
    if ('(（'.includes(parenthesis)) {
      open.push(index)
      continue
    }
    const at = open.pop()
    if (at === undefined) continue
    while ((pairs.at(-1)?.at ?? -1) > at) pairs.pop()
    pairs.push({ at, end: index + 1 })
  }
  return pairs
}

/** The pairs stand in order. */
function isInside(pairs: readonly Pair[], place: number): boolean {
  let [low, high] = [0, pairs.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (pairs[middle].end <= place) low = middle + 1
    else high = middle
  }
  return low < pairs.length && pairs[low].at < place
}
