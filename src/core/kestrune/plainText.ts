/*
 * Turns a main line and its game information into a sheet for reading. The title comes first, then
 * one line per information field, the start position if it isn't the usual one, the opening
 * comment and the numbered moves, with the result last.
 */
import { info as fields, showText, type KestruneInfo } from './info'
import { layOutMoves } from './moveLayout'
import { plainTextTitle, startCaption } from './plainTextRecord'
import { fenIsB } from './position'
import { defaultFen } from './positionText'
import { singleLine } from './singleLine'
import { splitStart } from './startedList'

/** Writes a main line for people to read; the first comment belongs to the start position. */
export function moveListToText(
  moveList: readonly string[],
  fen: string,
  comments: readonly string[],
  info: KestruneInfo,
  result: string,
): string {
  const { start, moves } = splitStart(moveList, fen)
  // A start with black to move takes up half a pair: 20 moves make 10 pairs if red begins but 11
  // if black does. The digits of this count set the width of the numbers.
  const pairs = Math.ceil((moves.length + (fenIsB(start) ? 1 : 0)) / 2)
  const { text, endsPair } = layOutMoves(moves, comments, start, {
    writeNumber: (number) => String(number).padStart(String(pairs).length),
    filler: '…………',
    writeComment,
  })
  const data = [
    plainTextTitle,
    ...Object.entries(info).map(([key, value]) => writeField(key, value)),
    ...(start === defaultFen ? [] : [`${startCaption}${start}`]),
    ...(comments[0] ? [writeComment(comments[0])] : []),
    text,
  ]
    .join('\n')
    .trim()

  const outcome = showText(result, 'result')
  // An empty result adds nothing, not even a line break.
  const needsLine = outcome !== '' && (endsPair || data.endsWith('）'))
  return `${data}${needsLine ? '\n' : ''}${outcome}`
}

function writeField(key: string, value: string): string {
  const captions: Readonly<Partial<Record<string, string>>> = fields.name
  return `${captions[key] ?? ''}：${singleLine(showText(value, key))}`
}

function writeComment(comment: string): string {
  return `（${comment}）`
}
