import type { Side } from '@/core/types'

/** Stands for red's missing first move: "1. …… 马8进7". */
const filler = /\d[\s.．、:：]*(?:\.\.|…)[\s.…]*$/
const LONGEST_FILLER = 20

/** More of the moves than this must be written as their side's. */
const MOST = 0.75

/**
 * Who begins a line of moves, as far as their writing tells, with the text in front of them. Nothing
 * for moves that look the same on both sides.
 */
export function findFirstMover(moves: readonly string[], before: string): Side | null {
  if (filler.test(before.slice(-LONGEST_FILLER))) return 'b'
  const sides = moves.map(writtenSide)
  if (new Set(sides).size < 2) return null
  const redBegins = sides.filter((side, index) => side === (index % 2 === 0 ? 'w' : 'b')).length
  if (redBegins > MOST * moves.length) return 'w'
  return moves.length - redBegins > MOST * moves.length ? 'b' : null
}

/** Red's moves have Chinese numerals or capitals, black's other digits or small letters. */
function writtenSide(move: string): Side {
  const letter = /[a-z]/i.exec(move)?.[0]
  if (letter) return letter < 'a' ? 'w' : 'b'
  return /[1-9１-９]$/.test(move) ? 'b' : 'w'
}
