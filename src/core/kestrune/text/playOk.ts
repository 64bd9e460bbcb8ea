import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo, KestruneInfoKey } from '../info'
import { readMainLine } from './mainLine'

/** The fields that a line of each keyword holds, separated by ";". */
const lineFields: ReadonlyMap<string, readonly KestruneInfoKey[]> = new Map([
  ['RED', ['red', 'redrating']],
  ['BLACK', ['black', 'blackrating']],
  ['RESULT', ['result']],
  ['DATE', ['date']],
  ['EVENT', ['event', 'group']],
])

export function dataToInfo_PlayOK(text: string): KestruneInfo {
  const info: KestruneInfo = {}
  for (const line of text.split('\n')) {
    const [, keyword = '', rest = ''] = /^(RED|BLACK|RESULT|DATE|EVENT)(.*)/.exec(line.trim()) ?? []
    // The time of day stands behind the date.
    const values = keyword === 'DATE' ? [rest.trim().split(' ', 1)[0]] : rest.split(';')
    for (const [index, key] of (lineFields.get(keyword) ?? []).entries()) {
      const value = values.at(index)?.trim()
      if (value) info[key] = value
    }
  }
  return info
}

/** A game ends with the line that closes its moves. */
export function* splitPlayOkGames(text: string): Generator<string, void> {
  let start = 0
  let end = 0
  for (const { 0: moves, index } of text.matchAll(/START\{[^{}]*\}.*/g)) {
    if (end > 0) yield text.slice(start, end)
    start = end
    end = index + moves.length
  }
  yield text.slice(start)
}

/** The start position of an endgame stands among the information. */
export function dataToNode_PlayOK(text: string): PlainMoveNode {
  const start = Math.max(text.indexOf('START{'), 0)
  const moves = text.slice(start).split(/[{}]/, 2).at(1)
  return readMainLine(
    [
      { kind: 'remark', text: text.slice(0, start) },
      { kind: 'moves', text: moves ?? '' },
    ],
    'WXF',
  )
}
