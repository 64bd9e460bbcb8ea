import { type AnalysisCache, encodeAnalysisCache } from '@/core/evaluation/analysisCache'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'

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
}

/** Finds the current node again in a tree whose ids are new. */
export interface MoveTreePtr extends BoardView {
  fen: string
  /** Empty at the root. */
  move: string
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
  return { moveTree, ...(analysis && { analysis }) }
}

export function writeMoveTreePtr(
  current: MoveTreeNode,
  { flipBoard, flipHorizontal }: BoardView,
): MoveTreePtr {
  return { fen: current.getFen() ?? '', move: current.move, flipBoard, flipHorizontal }
}

/** Null when the texts can't be read. */
export function readStoredGame(treeText: string, ptrText: string | null): StoredGame | null {
  try {
    const parts = parseObject(treeText)
    const ptr = parseObject(ptrText ?? '')
    const { fen, move } = readPlace(ptr)
    const boardView = {
      flipBoard: Boolean(ptr.flipBoard),
      flipHorizontal: Boolean(ptr.flipHorizontal),
    }
    return { boardView, fen, current: readCurrentNode(parts, fen, move) }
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

/** At the start position the move is empty; older records hold null there. */
function readPlace(ptr: JsonObject): { fen: string; move: string } {
  const { fen } = ptr
  const move = ptr.move === null ? '' : ptr.move
  if (typeof fen !== 'string' || !fen || typeof move !== 'string') {
    throw new TypeError('Pointer names no position and move')
  }
  return { fen, move }
}

/** The root when the pointer matches no node. */
function readCurrentNode(parts: JsonObject, fen: string, move: string): MoveTreeNode | null {
  if (parts.moveTree === undefined) return null
  if (typeof parts.moveTree !== 'string') throw new TypeError('Stored tree is no text')
  const root = MoveTreeNode.deserialize(parts.moveTree, parts.analysis)
  return root.findNodeByFenAndMove(root, fen, move) ?? root
}
