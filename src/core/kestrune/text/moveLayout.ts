import { fenIsB, fenToSituation } from '../position/position'

interface MoveStyle {
  writeNumber: (number: number) => string
  /** Stands for the missing first move of a pair. */
  filler: string
  writeComment: (comment: string) => string
}

interface MoveLayout {
  text: string
  /** True when a further move would begin a new line. */
  endsPair: boolean
}

/** Writes moves in numbered pairs; a comment breaks its pair in two. */
export function layOutMoves(
  moves: readonly string[],
  comments: readonly string[],
  start: string,
  { writeNumber, filler, writeComment }: MoveStyle,
): MoveLayout {
  const blackBegins = fenIsB(start) ? 1 : 0
  const firstNumber = fenToSituation(start)[1]
  let text = ''
  for (const [index, move] of moves.entries()) {
    const place = index + blackBegins
    const opensPair = place % 2 === 0
    const number = `${writeNumber(firstNumber + Math.floor(place / 2))}. `
    if (opensPair) text += number + move
    else text += index === 0 ? `${number}${filler} ${move}` : ` ${move}`

    const comment = comments[index + 1]
    if (comment) {
      text += `\n${writeComment(comment)}`
      const breaksPair = opensPair && index < moves.length - 1
      if (breaksPair) text += `\n${number}${filler}`
    }
    if (!opensPair) text += '\n'
  }
  return { text, endsPair: (moves.length + blackBegins) % 2 === 0 }
}

/** For formats that give a value one line of their text. */
export function singleLine(value: string): string {
  return value.replace(/[\r\n]+/g, ' ')
}
