import { hasWords, moveNumber, readNumber, SENTENCE_END } from './remarks'

/** A move as a text writes it. */
export interface WrittenMove {
  text: string
  /** Where its number begins, if it has one. */
  from: number
  at: number
  end: number
}

/** What makes it likely that a move stands in a remark: nothing, words on its line, or those of its sentence. */
export type Doubt = 0 | 1 | 2

export interface FoundMove extends WrittenMove {
  doubt: Doubt
  /** Not even words part it from the move before, so that both are played or neither. */
  isNext: boolean
  /** It opens a turn. */
  isNumbered: boolean
}

/** The moves behind a number, or in front of the first one, which counts as NaN. */
export interface Turn {
  number: number
  /** Only the second move of its pair follows: "3. …… 马2进3". */
  isHalf: boolean
  doubt: Doubt
  moves: FoundMove[]
}

/** The last words in front of a variation: "也可以：" or "变化". */
const announcesVariation = /(?:[：:，,]|[变變另][^\n。！？]{0,20})\s*$/

/** Finds the moves of a text and groups them by the numbers that belong to its game. */
export function readTurns(text: string, pattern: RegExp): Turn[] {
  return dropMisprints(findTurns(text, pattern))
}

/** A move with what stands in front of it. */
interface MetMove extends WrittenMove {
  /** Its number; "" without one. */
  digits: string
  /** Between number and move, as "……" in the place of Red's. */
  filler: string
  /** The text since the move before. */
  gap: string
}

function* findMoves(text: string, { source, flags }: RegExp): Generator<MetMove, void> {
  let before: number | undefined
  for (const match of text.matchAll(new RegExp(`(?:${moveNumber})?(${source})`, flags))) {
    const { 0: whole, 1: number = '', 3: filler = '', 4: move } = match
    const end = match.index + whole.length
    const at = end - move.length
    // "14:02:33" is a clock.
    const digits = /\d:$/.test(text.slice(match.index - 2, match.index)) ? '' : number
    const from = digits ? match.index : at
    yield { text: move, from, at, end, digits, filler, gap: text.slice(before ?? from, from) }
    before = end
  }
}

function findTurns(text: string, pattern: RegExp): Turn[] {
  const turns: Turn[] = []
  let last: FoundMove | null = null
  for (const { digits, filler, gap, ...move } of findMoves(text, pattern)) {
    const isBehindWords = hasWords(gap)
    // "炮八平九也可以" may begin a remark as well as "炮八平九好棋" praises a move.
    const runsOn = isBehindWords && /^\p{L}/u.test(gap)
    if (runsOn && last?.doubt === 0 && !last.isNumbered) {
      last.doubt = 1
      last.isNext = false
    }

    const isNext: boolean = last !== null && !isBehindWords && !SENTENCE_END.test(gap)
    const doubt: Doubt = isNext && last ? last.doubt : doubtOf(gap)
    const turn: Omit<Turn, 'moves'> | null = digits
      ? { number: readNumber(digits), isHalf: /[.．…—-]/.test(filler), doubt }
      : null
    const isNumbered: boolean = turn !== null && doubt < 2 && addTurn(turns, turn, isBehindWords)
    if (turns.length === 0) turns.push({ number: NaN, isHalf: false, doubt: 0, moves: [] })
    // What goes on behind words, or counts back, is a variation.
    const isVariation: boolean =
      turn !== null &&
      !isNumbered &&
      (isBehindWords || turns[turns.length - 1].number > turn.number)
    last = {
      ...move,
      doubt: isNumbered ? 0 : isVariation ? 2 : doubt,
      isNext: isNext && !isNumbered && !isVariation,
      isNumbered,
    }
    turns[turns.length - 1].moves.push(last)
  }
  return turns
}

/** Opens a turn, unless its number belongs to a variation or is a misprint. */
function addTurn(turns: Turn[], turn: Omit<Turn, 'moves'>, isBehindWords: boolean): boolean {
  const { number, isHalf, doubt } = turn
  // Black's move stood there: behind words another one is a variation.
  if (isHalf && isBehindWords && turns.some(isAnswered(number))) return false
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

const isAnswered = (number: number) => (turn: Turn) => {
  const answer = turn.number === number && !turn.isHalf ? turn.moves.at(1) : undefined
  return answer !== undefined && answer.isNext && answer.doubt === 0
}

/** Leaves out a number that doesn't fit between two that do. */
function dropMisprints(turns: readonly Turn[]): Turn[] {
  const kept: Turn[] = []
  for (const [index, turn] of turns.entries()) {
    const before = kept.at(-1)
    const next = turns.at(index + 1)?.number
    const isMisprint =
      before && !turn.isHalf && next === before.number + 2 && turn.number !== before.number + 1
    if (isMisprint) before.moves = [...before.moves, ...turn.moves]
    else kept.push(turn)
  }
  return kept
}

/** Blanks part the words of a sentence, too: "I think ". */
const latinWords = /\p{Script=Latin}\s+\p{Script=Latin}+\s+$/u

function doubtOf(gap: string): Doubt {
  const line = gap.split(SENTENCE_END).at(-1) ?? ''
  if (hasWords(line)) return /\s$/.test(line) && !latinWords.test(line) ? 1 : 2
  return hasWords(gap) && announcesVariation.test(gap) ? 1 : 0
}
