import { type MoveEntry, roundNumber } from '@/analysis/moveEntry'
import type { MoveObject } from '@/core/game/moveList'

/**
 * Numbers the moves of a line. A move that looks as it did before stays the same object, so that a
 * list of hundreds draws only what has changed.
 */
export function numberMoves(
  moves: readonly MoveObject[],
  before: readonly MoveEntry[],
): MoveEntry[] {
  const firstSide = moves.at(0)?.side ?? ''
  return moves.map((move, index) => {
    const old = before[index]
    if (old && looksSame(move, old)) return old
    return { ...move, id: roundNumber(index, firstSide), index }
  })
}

function looksSame(move: MoveObject, old: MoveObject): boolean {
  return (
    move.moveId === old.moveId &&
    move.scoreInfo === old.scoreInfo &&
    move.comment === old.comment &&
    move.classification === old.classification &&
    move.mateDelayed === old.mateDelayed &&
    move.specialReview === old.specialReview &&
    move.recommendedMove === old.recommendedMove &&
    move.chn_move_name === old.chn_move_name &&
    move.variantInfo?.index === old.variantInfo?.index &&
    move.variantInfo?.total === old.variantInfo?.total
  )
}
