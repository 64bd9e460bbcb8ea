import type { Side } from '@/core/types'
import { mayAnswer, writtenSide } from './remarks'
import { type Doubt, type FoundMove, readTurns, type Turn, type WrittenMove } from './turns'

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
  const turns = readTurns(text, pattern)
  if (isStory(turns)) for (const move of turns[0].moves) move.doubt = 0
  const isTold = tellsSides(turns)
  const [opening] = turns
  if (isTold && opening.moves.length === 1 && writtenSide(opening.moves[0].text) === 'b') {
    opening.isHalf = true
  }
  const played = joinTurns(turns, isTold)
  const firstMover = opening?.isHalf ? 'b' : null
  return isTold
    ? endAtGap({ ...played, firstMover: firstMover ?? given })
    : { ...played, firstMover }
}

function joinTurns(turns: readonly Turn[], isTold: boolean): Omit<PlayedMoves, 'firstMover'> {
  const pairs = turns.filter(({ moves }) => moves.length > 1).length
  const perNumber = 2 * pairs >= turns.length - 1 || turns.some(({ isHalf }) => isHalf) ? 2 : 1
  const plyOf = ({ number, isHalf }: Turn) => number * perNumber + (isHalf ? 1 : 0)
  const moves: WrittenMove[] = []
  let doubtfulFrom = Infinity
  for (const [index, turn] of turns.entries()) {
    const next = turns.at(index + 1)
    const wanted = next ? plyOf(next) - plyOf(turn) : NaN
    const picked = pickMoves(turn.moves, wanted, moves.at(-1), isTold)
    // Squares tell by themselves whose move it is.
    if (next && wanted === 2 && picked.length === 1 && !namesSquares(picked[0])) {
      const [move] = picked
      // Where nothing tells which of the two is missing, neither is played.
      const side = isTold ? writtenSide(move.text) : null
      const isFirst = side ? side === 'w' : index === 0
      if (isFirst) moves.push(move)
      return { moves, misfit: isFirst ? next.moves[0] : move, doubtfulFrom }
    }
    for (const move of picked) moves.push(move)
    if (wanted > 2) doubtfulFrom = Math.min(doubtfulFrom, moves.length)
  }
  return { moves, misfit: null, doubtfulFrom }
}

/** Where two moves in a row are written as the other side's, one is missing; a single one is a misprint. */
function endAtGap(played: PlayedMoves & { firstMover: Side }): PlayedMoves {
  const { moves, firstMover } = played
  const sides = moves.map(({ text }) => writtenSide(text))
  const findGap = (first: Side) => {
    const isWrong = (index: number) =>
      Boolean(sides.at(index)) && (sides[index] === first) !== (index % 2 === 0)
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
      const isAnswer = !isTold || !last || mayAnswer(last.text, move.text)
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

/** "红走炮二平五，黑应马8进7" tells a whole game in sentences. */
function isStory(turns: readonly Turn[]): boolean {
  if (turns.length !== 1 || !Number.isNaN(turns[0].number)) return false
  const [{ moves }] = turns
  const isAnswer = (move: FoundMove, index: number) =>
    index === 0 || mayAnswer(moves[index - 1].text, move.text)
  const inSentences = moves.filter(({ doubt }) => doubt > 1).length
  return 2 * inSentences >= moves.length && moves.every(isAnswer)
}

/** Whether either side's moves are written in a way of their own, as in most texts. */
function tellsSides(turns: readonly Turn[]): boolean {
  const sides = turns.flatMap(({ moves }) =>
    moves.flatMap(({ doubt, text }) => (doubt === 0 && writtenSide(text)) || []),
  )
  const changes = sides.filter((side, index) => index > 0 && side !== sides[index - 1]).length
  return changes > 0 && 3 * changes >= 2 * (sides.length - 2)
}
