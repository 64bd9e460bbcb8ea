import type { Side } from '@/core/types'
import { hasWords, moveNumber, readNumber, SENTENCE_END, writtenSide } from './remarks'

/** A move as a text writes it. */
export interface WrittenMove {
  text: string
  /** Where its number begins, if it has one. */
  from: number
  at: number
  end: number
}

/** What makes it likely that a move stands in a remark: nothing, words on its line, or those of its sentence. */
type Doubt = 0 | 1 | 2

interface FoundMove extends WrittenMove {
  doubt: Doubt
  /** Not even words part it from the move before, so that both are played or neither. */
  isNext: boolean
  /** It opens a turn. */
  isNumbered: boolean
}

/** The moves behind a number, or in front of the first one. */
interface Turn {
  number: number
  /** Only the second move of its pair follows: "3. …… 马2进3". */
  isHalf: boolean
  doubt: Doubt
  moves: FoundMove[]
}

/** The last words in front of a variation: "也可以：" or "变化". */
const announcesVariation = /(?:[：:，,]|[变變另][^\n。！？]{0,20})\s*$/

export interface PlayedMoves {
  moves: readonly WrittenMove[]
  /** Null where the writing doesn't tell who begins. */
  firstMover: Side | null
  /** The move behind a gap: it was played, but not next. */
  misfit: WrittenMove | null
  /** Here numbers are left out, perhaps with their moves: a line that can't be played to its end ended here. */
  doubtfulFrom: number
}

/**
 * Tells the moves of a game from those that remarks between them name. A number says how many moves came
 * before it; the rest is told by the writing of either side and by the words around a move.
 */
export function findPlayedMoves(text: string, pattern: RegExp, given: Side): PlayedMoves {
  const turns = dropMisprints(readTurns(text, pattern))
  if (isStory(turns)) for (const move of turns[0].moves) move.doubt = 0
  const isTold = tellsSides(turns)
  const pairs = turns.filter(({ moves }) => moves.length > 1).length
  const perNumber = 2 * pairs >= turns.length - 1 || turns.some(({ isHalf }) => isHalf) ? 2 : 1
  const plyOf = ({ number, isHalf }: Turn) => number * perNumber + (isHalf ? 1 : 0)

  const opening = turns.at(0)
  if (opening?.moves.length === 1 && isTold && writtenSide(opening.moves[0].text) === 'b') {
    opening.isHalf = true
  }

  const moves: WrittenMove[] = []
  let misfit: WrittenMove | null = null
  let doubtfulFrom = Infinity
  for (const [index, turn] of turns.entries()) {
    const next = turns.at(index + 1)
    const wanted = next ? plyOf(next) - plyOf(turn) : NaN
    const picked = pickMoves(turn.moves, wanted, moves.at(-1), isTold)
    // Squares tell by themselves whose move it is.
    const isGap = wanted === 2 && picked.length === 1 && !namesSquares(picked[0])
    if (isGap) {
      const [move] = picked
      // Where nothing tells which of the two is missing, neither is played.
      const isFirst = isTold ? writtenSide(move.text) === 'w' : index === 0
      if (isFirst) moves.push(move)
      misfit = isFirst ? (next?.moves[0] ?? null) : move
      break
    }
    moves.push(...picked)
    if (wanted > 2) doubtfulFrom = Math.min(doubtfulFrom, moves.length)
  }
  const first = turns.at(0)?.isHalf ? 'b' : null
  return isTold
    ? endAtGap({ moves, firstMover: first ?? given, misfit, doubtfulFrom })
    : { moves, firstMover: first, misfit, doubtfulFrom }
}

/** Where two moves in a row are written as the other side's, one is missing; a single one is a misprint. */
function endAtGap(played: PlayedMoves & { firstMover: Side }): PlayedMoves {
  const { moves, firstMover } = played
  const sides = moves.map(({ text }) => writtenSide(text))
  const findGap = (first: Side) => {
    const isWrong = (index: number) =>
      index < sides.length && (sides[index] === first) !== (index % 2 === 0)
    const gap = sides.findIndex((_, index) => isWrong(index) && isWrong(index + 1))
    return gap < 0 ? sides.length : gap
  }
  const other = firstMover === 'w' ? 'b' : 'w'
  const [end, otherEnd] = [findGap(firstMover), sides[0] === other ? findGap(other) : 0]
  if (otherEnd > end) return { ...played, firstMover: other, ...cutMoves(played, otherEnd) }
  return { ...played, ...cutMoves(played, end) }
}

function cutMoves({ moves, misfit }: PlayedMoves, end: number) {
  return { moves: moves.slice(0, end), misfit: moves.at(end) ?? misfit }
}

const namesSquares = ({ text }: WrittenMove) => /^[a-i]\d-?[a-i]\d/i.test(text)

/**
 * The moves of a turn that were played; `wanted` is NaN where no number tells how many. The least doubtful
 * ones come first, and none is left out as long as there aren't too many.
 */
function pickMoves(
  moves: readonly FoundMove[],
  wanted: number,
  before: WrittenMove | undefined,
  isTold: boolean,
): WrittenMove[] {
  const pick = (most: Doubt) => {
    const picked: WrittenMove[] = []
    let isRemark = false
    for (const move of moves) {
      if (picked.length >= wanted) break
      const last = picked.at(-1) ?? before
      const isAnswer = !isTold || !last || writtenSide(last.text) !== writtenSide(move.text)
      const doubt: Doubt = move.isNext ? (isRemark ? 2 : 0) : move.doubt
      isRemark = doubt > 0 && (doubt > most || !isAnswer)
      if (!isRemark) picked.push(move)
    }
    return picked
  }
  if (moves.length <= wanted) return pick(2)
  const certain = pick(0)
  return certain.length === wanted ? certain : pick(1)
}

function readTurns(text: string, { source, flags }: RegExp): Turn[] {
  const turns: Turn[] = []
  let last: FoundMove | null = null
  for (const match of text.matchAll(new RegExp(`(?:${moveNumber})?(${source})`, flags))) {
    const { 0: whole, 1: number, 3: filler, 4: move } = match
    const end = match.index + whole.length
    const at = end - move.length
    // "14:02:33" is a clock.
    const digits = /\d:$/.test(text.slice(match.index - 2, match.index)) ? '' : number
    const from = digits ? match.index : at
    const gap: string = last ? text.slice(last.end, from) : ''
    const isBehindWords = hasWords(gap)
    // "炮八平九也可以" may begin a remark as well as "炮八平九好棋" praises a move.
    const runsOn = isBehindWords && /^\p{L}/u.test(gap)
    if (runsOn && last?.doubt === 0 && !last.isNumbered) {
      last.doubt = 1
      last.isNext = false
    }

    const isNext: boolean = last !== null && !isBehindWords && !SENTENCE_END.test(gap)
    const doubt: Doubt = isNext && last ? last.doubt : doubtOf(gap)
    const turn: Omit<Turn, 'moves'> | '' = digits && {
      number: readNumber(digits),
      isHalf: /[.．…—-]/.test(filler),
      doubt,
    }
    const isNumbered: boolean = Boolean(turn && doubt < 2 && addTurn(turns, turn, isBehindWords))
    if (turns.length === 0) turns.push({ number: NaN, isHalf: false, doubt: 0, moves: [] })
    last = {
      text: move,
      from,
      at,
      end,
      doubt: isNumbered ? 0 : digits && isBehindWords ? 2 : doubt,
      isNext: isNext && !isNumbered,
      isNumbered,
    }
    turns[turns.length - 1].moves.push(last)
  }
  return turns
}

/** Opens a turn, unless its number belongs to a variation or is a misprint. */
function addTurn(turns: Turn[], turn: Omit<Turn, 'moves'>, isBehindWords: boolean): boolean {
  const { number, isHalf, doubt } = turn
  const same = turns.findIndex((other) => other.number === number && other.isHalf === isHalf)
  if (same < 0) {
    turns.push({ ...turn, moves: [] })
    return true
  }
  if (turns[same].doubt > doubt) {
    // The first one stood in a remark, with all that followed.
    turns.splice(same, Infinity, { ...turn, moves: [] })
    return true
  }
  // Some number both moves of a pair.
  const isPair = same === turns.length - 1 && turns[same].moves.length === 1 && !isBehindWords
  if (isPair) turns.push({ ...turn, isHalf: true, moves: [] })
  return isPair
}

/** Leaves out a number that doesn't fit between two that do. */
function dropMisprints(turns: readonly Turn[]): Turn[] {
  const kept: Turn[] = []
  for (const [index, turn] of turns.entries()) {
    const before = kept.at(-1)
    const next = turns.at(index + 1)?.number
    const isMisprint =
      before && !turn.isHalf && next === before.number + 2 && turn.number !== before.number + 1
    if (isMisprint) before.moves.push(...turn.moves)
    else kept.push(turn)
  }
  return kept
}

function doubtOf(gap: string): Doubt {
  const line = gap.split(SENTENCE_END).at(-1) ?? ''
  if (hasWords(line)) return /\s$/.test(line) ? 1 : 2
  return hasWords(gap) && announcesVariation.test(gap) ? 1 : 0
}

/** "红走炮二平五，黑应马8进7" tells a whole game in sentences. */
function isStory(turns: readonly Turn[]): boolean {
  if (turns.length !== 1 || !Number.isNaN(turns[0].number)) return false
  const [{ moves }] = turns
  const isAnswer = (move: FoundMove, index: number) =>
    index === 0 || writtenSide(move.text) !== writtenSide(moves[index - 1].text)
  const inSentences = moves.filter(({ doubt }) => doubt > 1).length
  return 2 * inSentences >= moves.length && moves.every(isAnswer)
}

/** Whether either side's moves are written in a way of their own, as in most texts. */
function tellsSides(turns: readonly Turn[]): boolean {
  const sides = turns.flatMap(({ moves }) =>
    moves.filter(({ doubt }) => doubt === 0).map(({ text }) => writtenSide(text)),
  )
  const changes = sides.filter((side, index) => index > 0 && side !== sides[index - 1]).length
  return changes > 0 && 3 * changes >= 2 * (sides.length - 2)
}
