import { RegExp as patterns } from '../notation/patterns'

/** A title names a move or two; more of them are a game. */
const MOST_IN_TITLE = 2

const { Chinese, ICCS, Node } = patterns()
const pieceMove = '[a-z+\\-=./][a-z1-9+\\-=./]{1,2}[+\\-=./][1-9]'
const anyMove = [Chinese.source, pieceMove, ICCS.source, Node.source].join('|')

/** "1." with a move behind it, or first a filler for red's missing one. */
const numberOne = new RegExp(
  `(?:^|[^\\w０-９+\\-=./])(?:[1１][.．、:：]|[①⒈])([\\s.…]*)(?=${anyMove})`,
  'gi',
)

/**
 * Cuts a text down to its first game. A title may name moves too, "中炮进七兵对屏风马", and other games
 * or variations may follow, which start at number 1 again. The places of comments, "{0}" and so on, stay.
 */
export function cutFirstGame(text: string): string {
  const numbers = Array.from(text.matchAll(numberOne), ({ 1: filler, index }) => ({
    filler,
    index,
  }))
  const isNumbered = numbers.length > 0 && !holdsGame(text.slice(0, numbers[0].index))
  const start = isNumbered ? numbers[0].index : findPlainStart(text)
  const next = numbers.slice(isNumbered ? 1 : 0).find(({ filler }) => filler.trim() === '')
  const comments = text.slice(0, start).match(/\{\d+\}/g) ?? []
  return comments.join('') + text.slice(start, next?.index)
}

function holdsGame(text: string): boolean {
  return (text.match(new RegExp(anyMove, 'gi')) ?? []).length > MOST_IN_TITLE
}

/** Without numbers, a move that runs on as a word belongs to a title. */
function findPlainStart(text: string): number {
  let start = 0
  for (const { 0: move, index } of text.matchAll(Chinese)) {
    const end = index + move.length
    const next = text.slice(end, end + move.length)
    if (!/^[\u4e00-\u9fff]/.test(next) || patterns().Chinese.test(next)) break
    start = end
  }
  return start
}
