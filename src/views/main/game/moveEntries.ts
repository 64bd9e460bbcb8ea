import { type MoveEntry, roundNumber } from '@/analysis/moveEntry'
import { createMoveObject, type MoveObject, nameMove } from '@/core/game/moveList'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { lineThroughNode } from '@/core/tree/treeWalk'

/**
 * Numbers the moves of the line through a node. `before` are those of the last time, in the same language: a move
 * that looks as it did stays the same object, and so does the whole line, so that a step through a long game draws
 * nothing anew.
 */
export function listEntries(
  node: MoveTreeNode,
  language: string,
  before: readonly MoveEntry[] = [],
): readonly MoveEntry[] {
  const [, ...moves] = lineThroughNode(node)
  const firstSide = moves.at(0)?.side ?? ''
  const entries = moves.map((move, index): MoveEntry => {
    const shown = createMoveObject(move)
    const old = before[index]
    if (old && looksSame(shown, old)) return old
    const id = roundNumber(index, firstSide)
    return { ...shown, chn_move_name: nameMove(move, language), id, index }
  })
  const isSame =
    entries.length === before.length && entries.every((entry, i) => entry === before[i])
  return isSame ? before : entries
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
    move.variantInfo?.index === old.variantInfo?.index &&
    move.variantInfo?.total === old.variantInfo?.total
  )
}
