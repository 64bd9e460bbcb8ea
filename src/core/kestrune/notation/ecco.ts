import { shortFen } from '@/core/board/position'
import { defaultFen } from '../position/position'
import { turnWXF } from './wxf'

interface EccoOpening {
  ecco: string
  opening: string
  variation: string
}

/** How many codes each letter has, and the names of those that the classification below gives. */
const names: Readonly<Record<string, { size: number; named: Readonly<Record<number, string>> }>> = {
  A: {
    size: 66,
    named: { 0: '其他开局', 10: '飞相局', 40: '起马局', 50: '仕角炮局', 60: '过宫炮局' },
  },
  B: {
    size: 57,
    named: { 0: '中炮局', 10: '中炮对单提马', 20: '中炮对左三步虎', 30: '中炮对反宫马' },
  },
  C: { size: 100, named: { 0: '中炮对屏风马' } },
  D: { size: 56, named: { 0: '顺炮缓开车对其他', 50: '中炮对列炮' } },
  E: { size: 49, named: { 0: '仙人指路局', 10: '仙人指路对卒底炮', 40: '对兵局' } },
}

/** The names of each letter's codes by their number; empty for a code without one. */
export const eccoDir: Readonly<Partial<Record<string, readonly string[]>>> = Object.fromEntries(
  Object.entries(names).map(([letter, { size, named }]) => [
    letter,
    Array.from({ length: size }, (_, code) => named[code] ?? ''),
  ]),
)

const roundsLookedAt = 10

/** Black's answers to a central cannon by which of his first three moves make them. */
const defences: readonly (readonly [code: string, moves: readonly string[]])[] = [
  ['B20', ['N8+7', 'R9.8', 'C8.9']],
  ['B30', ['N2+3', 'N8+7', 'C8.6']],
  ['B30', ['N2+3', 'N8+7', 'C2.4']],
  ['B10', ['N8+7', 'N2+1']],
  ['B10', ['N2+3', 'N8+9']],
]

/** Names the opening of a game from its moves in WXF, which its start position may lead. */
export function WXF2ECCO(game: readonly string[] = []): EccoOpening {
  const [first = defaultFen, ...rest] = game
  const isLed = first.length > 4
  if (isLed && shortFen(first) !== shortFen(defaultFen)) {
    return { ecco: 'A00', opening: '残局', variation: '' }
  }
  const moves = (isLed ? rest : game).slice(0, 2 * roundsLookedAt)
  const beginsOnTheLeft = (moves.at(0)?.charAt(1) ?? '') > '5'
  const text = (beginsOnTheLeft ? moves.map(turnWXF) : moves).join('')
  const ecco = WXF2ECCOIndex(text.padEnd(8 * roundsLookedAt))
  const [opening, variation = ''] = ECCOIndex2Name(ecco).split('#')
  return { ecco, opening, variation }
}

/** The code of the joined moves, red's first one on files 1 to 5. */
export function WXF2ECCOIndex(text: string): string {
  const moves = text.toUpperCase().match(/.{4}/g) ?? []
  const [redFirst, blackFirst] = moves
  switch (redFirst) {
    case 'B3+5':
      return 'A10'
    case 'N2+3':
      return 'A40'
    case 'C2.4':
      return 'A50'
    case 'C2.6':
      return 'A60'
    case 'P3+1':
      if (blackFirst === 'C8.7') return 'E10'
      return blackFirst === 'P3+1' ? 'E40' : 'E00'
    case 'C2.5':
      return classifyCentralCannon(moves)
    default:
      return 'A00'
  }
}

export function ECCOIndex2Name(code: string): string {
  return eccoDir[code.charAt(0)]?.[Number(code.slice(1))] || '其他开局'
}

function classifyCentralCannon(moves: readonly string[]): string {
  const black = moves.filter((_, index) => index % 2 === 1)
  const redBringsRook = moves.slice(0, 6).some((move, index) => index % 2 === 0 && move[0] === 'R')
  if (black[0] === 'C8.5') return redBringsRook ? 'B00' : 'D00'
  if (black[0] === 'C2.5') return 'D50'
  const begun = black.slice(0, 3)
  const defence = defences.find(([, needed]) => needed.every((move) => begun.includes(move)))
  if (defence) return defence[0]

  // Both knights stand before a cannon has moved.
  const firstCannon = black.findIndex((move) => move.startsWith('C'))
  const before = firstCannon < 0 ? black : black.slice(0, firstCannon)
  return before.includes('N8+7') && before.includes('N2+3') ? 'C00' : 'B00'
}
