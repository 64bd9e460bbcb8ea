import type { Side } from '@/core/types'
import { stepList2nodeList } from '../notation/moveLists'
import { RegExp as patterns } from '../notation/patterns'

/** A title names a move or two; more of them are a game. */
const MOST_IN_TITLE = 2

const { Chinese, ICCS, Node } = patterns()
const pieceMove = '[a-z+\\-=./][a-z1-9+\\-=./]{1,2}[+\\-=./][1-9]'
const anyMove = [Chinese.source, pieceMove, ICCS.source, Node.source].join('|')

/**
 * "1." with a move behind it, or first a filler for red's missing one. What stands in front is no part
 * of it: in "卒7进1、" the number belongs to the move.
 */
const numberOne = new RegExp(
  `(^|[^\\w０-９+\\-=./进進退平])(?:[1１][.．、:：]|[①⒈])([\\s.…]*)(?=${anyMove})`,
  'gi',
)

/**
 * Cuts a text down to its first game. A title may name moves too, "中炮进七兵对屏风马", and other games
 * or variations may follow, which start at number 1 again. The places of comments, "{0}" and so on, stay.
 */
export function cutFirstGame(text: string, fen: string): string {
  const numbers = Array.from(text.matchAll(numberOne), ({ 1: before, 2: filler, index }) => ({
    at: index + before.length,
    hasFiller: filler.trim() !== '',
  }))
  const isNumbered = numbers.length > 0 && countMoves(text.slice(0, numbers[0].at)) <= MOST_IN_TITLE
  const start = isNumbered ? numbers[0].at : findPlainStart(text, fen)
  const next = numbers
    .slice(isNumbered ? 1 : 0)
    // Some number both moves of a pair: "1. 炮二平五 1. 马8进7".
    .find(({ at, hasFiller }) => !hasFiller && countMoves(text.slice(start, at)) !== 1)
  const comments = text.slice(0, start).match(/\{\d+\}/g) ?? []
  return comments.join('') + text.slice(start, next?.at)
}

function countMoves(text: string): number {
  return (text.match(new RegExp(anyMove, 'gi')) ?? []).length
}

/** Without numbers, a move that runs on as a word belongs to a title, unless the other side answers it. */
function findPlainStart(text: string, fen: string): number {
  const moves = Array.from(text.matchAll(Chinese), ({ 0: move, index }) => ({ move, index }))
  const isWrittenAlike = new Set(moves.map(({ move }) => writtenSide(move))).size < 2
  const isAnswered = (move: string, next: string) =>
    isWrittenAlike
      ? stepList2nodeList([move, next], fen).length > 2
      : writtenSide(move) !== writtenSide(next)

  let start = 0
  for (const [place, { move, index }] of moves.entries()) {
    const end = index + move.length
    const next = moves.at(place + 1)
    const runsOn = /[\u4e00-\u9fff]/.test(text.charAt(end)) && next?.index !== end
    if (!next || !runsOn || isAnswered(move, next.move)) break
    start = end
  }
  return start
}

/** Stands for red's missing first move: "1. …… 马8进7". */
const filler = /\d[\s.．、:：]*(?:\.\.|…)[\s.…]*$/
const LONGEST_FILLER = 20

/** More of the moves than this must be written as their side's. */
const MOST = 0.75

/**
 * Who begins a line of moves, as far as their writing tells, with the text in front of them. Nothing
 * for moves that look the same on both sides.
 */
export function findFirstMover(moves: readonly string[], before: string): Side | null {
  if (filler.test(before.slice(-LONGEST_FILLER))) return 'b'
  const sides = moves.map(writtenSide)
  if (new Set(sides).size < 2) return null
  const redBegins = sides.filter((side, index) => side === (index % 2 === 0 ? 'w' : 'b')).length
  if (redBegins > MOST * moves.length) return 'w'
  return moves.length - redBegins > MOST * moves.length ? 'b' : null
}

/** Red's moves have Chinese numerals or capitals, black's other digits or small letters. */
function writtenSide(move: string): Side {
  const letter = /[a-z]/i.exec(move)?.[0]
  if (letter) return letter < 'a' ? 'w' : 'b'
  return /[1-9１-９]$/.test(move) ? 'b' : 'w'
}
