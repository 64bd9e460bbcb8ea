import { boardField } from '@/core/board/position'
import { type AnalysisCache, encodeAnalysisCache } from '@/core/evaluation/analysisCache'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { restoreSiblingOrder, type SiblingOrder, writeSiblingOrder } from '@/core/tree/siblingOrder'
import { walkPreOrder } from '@/core/tree/treeWalk'

/** How the board is turned; it travels with the pointer. */
export interface BoardView {
  flipBoard: boolean
  flipHorizontal: boolean
}

/** The stored tree of a game. */
export interface MoveTreeParts {
  moveTree: string
  /** Missing when nothing was analysed. */
  analysis?: AnalysisCache
  /** Missing when the text alone tells it. */
  order?: SiblingOrder
}

/** Finds the current node again in a tree whose ids are new. */
export interface MoveTreePtr extends BoardView {
  fen: string
  /** Empty at the root. */
  move: string
  /**
   * All moves from the start, between blanks. Given only if the tree has the same move and position more than once.
   */
  path?: string
}

export interface StoredGame {
  boardView: BoardView
  fen: string
  /** Missing when the record holds no tree. */
  current: MoveTreeNode | null
}

export function writeMoveTreeParts(root: MoveTreeNode): MoveTreeParts {
  const moveTree = root.serialize()
  const analysis = encodeAnalysisCache(root, moveTree)
  const order = writeSiblingOrder(root)
  return { moveTree, ...(analysis && { analysis }), ...(order && { order }) }
}

export function writeMoveTreePtr(
  current: MoveTreeNode,
  { flipBoard, flipHorizontal }: BoardView,
): MoveTreePtr {
  return {
    fen: current.getFen() ?? '',
    move: current.move,
    flipBoard,
    flipHorizontal,
    ...(hasDouble(current) && { path: movesTo(current).join(' ') }),
  }
}

/** Whether position and move alone could mean another node as well. */
function hasDouble(node: MoveTreeNode): boolean {
  const board = boardField(node.getFen() ?? '')
  for (const other of walkPreOrder(node.getRoot())) {
    if (other === node || other.move !== node.move) continue
    if (boardField(other.getFen() ?? '') === board) return true
  }
  return false
}

function movesTo(node: MoveTreeNode): string[] {
  const moves: string[] = []
  for (let at = node; at.parent; at = at.parent) moves.push(at.move)
  return moves.toReversed()
}

/** Null when the texts can't be read. */
export function readStoredGame(treeText: string, ptrText: string | null): StoredGame | null {
  try {
    const parts = parseObject(treeText)
    const ptr = parseObject(ptrText ?? '')
    const place = readPlace(ptr)
    const boardView = {
      flipBoard: Boolean(ptr.flipBoard),
      flipHorizontal: Boolean(ptr.flipHorizontal),
    }
    return { boardView, fen: place.fen, current: readCurrentNode(parts, place) }
  } catch (error) {
    console.warn('[game] The stored game could not be read:', error)
    return null
  }
}

function parseObject(text: string): JsonObject {
  const value: unknown = JSON.parse(text)
  if (!isJsonObject(value)) throw new TypeError('Stored text is no record')
  return value
}

type Place = Pick<MoveTreePtr, 'fen' | 'move' | 'path'>

/** At the start position the move is empty; older records hold null there. */
function readPlace(ptr: JsonObject): Place {
  const { fen, path } = ptr
  const move = ptr.move === null ? '' : ptr.move
  if (typeof fen !== 'string' || !fen || typeof move !== 'string') {
    throw new TypeError('Pointer names no position and move')
  }
  return { fen, move, ...(typeof path === 'string' && { path }) }
}

/** The root when the pointer matches no node. */
function readCurrentNode(parts: JsonObject, { fen, move, path }: Place): MoveTreeNode | null {
  if (parts.moveTree === undefined) return null
  if (typeof parts.moveTree !== 'string') throw new TypeError('Stored tree is no text')
  const root = MoveTreeNode.deserialize(parts.moveTree, parts.analysis)
  restoreSiblingOrder(root, parts.order)
  return followPath(root, path) ?? root.findNodeByFenAndMove(root, fen, move) ?? root
}

function followPath(root: MoveTreeNode, path: string | undefined): MoveTreeNode | null {
  let node: MoveTreeNode | null = path ? root : null
  for (const move of path?.split(' ') ?? []) node = node?.getChildByUciMove(move) ?? null
  return node
}
