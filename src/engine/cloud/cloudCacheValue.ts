/*
 * Packs an answer of the cloud database into one short string for the cache, and unpacks it again.
 * The names of the moves are dropped, so two moves become "h2e2 12n|b2e2 8e". Unpacking is all or
 * nothing: one entry that doesn't fit the pattern makes the whole value null.
 */
import { isMoveText } from '@/core/board/moves'
import { isFiniteNumber } from '@/core/numbers'
import type { ChessDbResult, CloudMoveType } from './cloudAnswer'

const UNKNOWN = '?'
const ENTRY = /^([a-i]\d[a-i]\d) (-?\d+)([ne]?)$/
const LETTERS = { normal: 'n', egtb: 'e' } as const

export interface CachedMove {
  move: string
  score: number
  type?: CloudMoveType
}

/** What is kept of an answer. */
export type CachedAnswer = { msg: 'unknown' } | { msg: ''; moveList: CachedMove[] }

/** null for an answer that isn't kept. */
export function encodeCloudCacheValue({ msg, moveList }: ChessDbResult): string | null {
  if (msg === 'unknown') return UNKNOWN
  const entries = (moveList ?? [])
    .filter(({ move }) => isMoveText(move))
    .map(({ move, score, type }) => {
      const letter = type ? LETTERS[type] : ''
      return `${move} ${isFiniteNumber(score) ? score : 0}${letter}`
    })
  // An answer whose moves were all filtered out joins to an empty text and so counts as not kept.
  return entries.join('|') || null
}

export function decodeCloudCacheValue(value: string | null | undefined): CachedAnswer | null {
  if (!value) return null
  if (value === UNKNOWN) return { msg: 'unknown' }
  const moveList: CachedMove[] = []
  for (const entry of value.split('|')) {
    const [, move, score, letter] = ENTRY.exec(entry) ?? []
    if (!move) return null
    const type = letter === 'n' ? 'normal' : letter === 'e' ? 'egtb' : undefined
    moveList.push({ move, score: Number(score), ...(type && { type }) })
  }
  return { msg: '', moveList }
}
