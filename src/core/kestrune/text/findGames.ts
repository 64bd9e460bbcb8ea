import { stepList2nodeList } from '../notation/moveLists'
import { anyMove, RegExp as patterns } from '../notation/patterns'
import { hasWords, moveNumber, readNumber, writtenSide } from './remarks'

/** Where a game stands in a text without tags. */
export interface GamePlace {
  /** Its first move, or that one's number. */
  at: number
  /** From here on no move belongs to its line: behind a result, or where a variation begins. */
  movesEnd: number
  /** The title of the next game begins here. */
  end: number
}

/** A title names a move or two; more of them are a game. */
const MOST_IN_TITLE = 2

const result = '(1-0|0-1|1/2-1/2)'
const title = '(^第[^\\s局]{1,3}局)'
const tokens = `${result}|${title}|(?:${moveNumber})?(?:${anyMove})`

/** In front of another number 1 these announce no game but a variation. */
const variationTitle = /[变變如若或]|variation|biến/i

/**
 * The games of a text, each of which begins at number 1 or behind a title such as "第二局". The moves that
 * titles name belong to no game.
 */
export function* findGames(text: string, fen: string): Generator<GamePlace, void> {
  /** The first move; none until a title or number shows it. */
  let start: number | null = null
  let movesEnd = Infinity
  let count = 0
  let lastEnd = 0
  const endGame = (end: number): GamePlace => ({
    at: start ?? findPlainStart(text.slice(0, end), fen),
    movesEnd: Math.min(movesEnd, end),
    end,
  })
  const beginGame = (at: number) => {
    start = at
    movesEnd = Infinity
    count = 0
  }

  for (const match of text.matchAll(new RegExp(tokens, 'gim'))) {
    const { 0: token, 1: ending, 2: heading, 3: digits, 5: filler, index } = match
    const between = text.slice(lastEnd, index)
    if (ending) {
      if (count > 0 && standsAlone(text, index, ending.length)) movesEnd = Math.min(movesEnd, index)
      continue
    }
    if (heading) {
      if (count > MOST_IN_TITLE) yield endGame(index)
      beginGame(index)
      continue
    }
    if (digits && isNumberOne(digits, between) && (count === 0 || filler.trim() === '')) {
      if (start === null && count <= MOST_IN_TITLE) {
        beginGame(index)
      } else if (count > 2 || (count === 2 && hasWords(between))) {
        // Fewer moves lie between the numbers of one pair, or behind a misprinted one.
        const end = lastEnd + findTitle(between)
        movesEnd = Math.min(movesEnd, end)
        if (!variationTitle.test(text.slice(end, index))) {
          yield endGame(end)
          beginGame(index)
        }
      }
    }
    count += 1
    lastEnd = index + token.length
  }
  yield endGame(text.length)
}

/** Not behind words of its sentence, as in "也可1.兵七进一", nor in a clock or the step of a pawn: "0:01", "2b.1". */
function isNumberOne(digits: string, before: string): boolean {
  return readNumber(digits) === 1 && !/(?:[\p{L}\d+\-=/]|\d:|\d[Bb]\.)$/u.test(before)
}

/**
 * Where the title of a game begins in the text behind the moves of the one before: behind an empty line, or
 * else it is the last line.
 */
function findTitle(between: string): number {
  const emptyLine = between.search(/\n\s*\n/)
  if (emptyLine >= 0) return emptyLine
  const lines = between.trimEnd()
  const lastLine = lines.lastIndexOf('\n')
  return lastLine < 0 && between.includes('\n') ? lines.length : Math.max(0, lastLine)
}

/** A date such as 2021-05-03 holds "1-0" too. */
function standsAlone(text: string, start: number, length: number): boolean {
  return !/[\d-]/.test(text.charAt(start - 1)) && !/[\d\-/]/.test(text.charAt(start + length))
}

/** Without numbers, a move that runs on as a word belongs to a title, unless the other side answers it. */
function findPlainStart(text: string, fen: string): number {
  const moves = Array.from(text.matchAll(patterns().Chinese), ({ 0: move, index }) => ({
    move,
    index,
  }))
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
