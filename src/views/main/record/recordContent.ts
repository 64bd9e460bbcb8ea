import { START_FEN } from '@/core/board/position'
import { type MoveTreeParts, writeMoveTreePtr } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import { RECORD_CONTENT_VERSION, type RecordContent } from '@/core/records/gameRecord'
import { withDefaultIndexZero } from '@/core/tree/moveTreeNode'

/** The game on the board, in the form in which it is saved. Pass the written tree if you have it already. */
export function getContentForCloud(
  game: Xiangqi,
  { moveTree, ...beside }: MoveTreeParts = game.serializeMoveTreeParts(),
): RecordContent {
  const ptr = writeMoveTreePtr(game.moveTree, game.boardView)
  return { v: RECORD_CONTENT_VERSION, moveTree, ptr, ...beside }
}

/**
 * The texts go on with the variation that was looked at last. Only a record that is saved on purpose stays as it is
 * when somebody looks at another one.
 */
export function treePartsOf(game: Xiangqi, isManual: boolean): MoveTreeParts {
  const write = () => game.serializeMoveTreeParts()
  return isManual ? withDefaultIndexZero(game.moveTree.getRoot(), write) : write()
}

/** The texts that a board reads: the tree and the place in it, which is the start where none is named. */
export function contentTexts({ ptr, ...parts }: RecordContent): [tree: string, ptr: string] {
  const place = ptr.fen ? ptr : { ...ptr, fen: START_FEN, move: '' }
  return [JSON.stringify(parts), JSON.stringify(place)]
}
