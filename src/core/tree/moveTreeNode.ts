import { getChineseMoveName } from '@/core/board/moveNames'
import { makeMove, uciMoveToMoveCord } from '@/core/board/moves'
import { getSide, oppositeSide } from '@/core/board/pieces'
import {
  adoptFen,
  boardField,
  boardToFen,
  fenToBoard,
  fenToTurn,
  getPiece,
  START_FEN,
} from '@/core/board/position'
import { Utils } from '@/core/board/utils'
import { applyAnalysisCache } from '@/core/evaluation/analysisCache'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import type { MoveClass } from '@/core/evaluation/moveClass'
import type {
  AnalysedNode,
  AnalysisParams,
  MateDelay,
  PieceBest,
  SpecialMoveEvidence,
  SpecialReview,
} from '@/core/evaluation/nodeAnalysis'
import { type ScoreInfo, orientScore } from '@/core/evaluation/score'
import { dataToNode_DhtmlXQ, nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import type { BoardArray, MoveCord, PlainMoveNode, Side } from '@/core/types'
import {
  EVAL_ANNOTATION_PATTERN,
  parseMovesAnnotation,
  parseScoreAnnotation,
} from './commentAnnotations'
import { defaultChild, findLeaf, findRoot, listPostOrder, walkPreOrder } from './treeWalk'

export const MOVE_ID_LENGTH = 8

export interface MoveTreeNodeOptions {
  board?: BoardArray | null
  fen?: string
  move?: string
  comment?: string
  moveId?: string
  side?: Side | ''
  defaultIndex?: number
  moveCord?: MoveCord | null
  isCapture?: boolean
}

/**
 * One move of a game, and the position after it. The root has no move: it is the start position. `next` holds the
 * moves that were played or tried from this position. Keep trees out of reactive state: nodes are compared by
 * identity, and Vue's proxy of a node is another object.
 */
export class MoveTreeNode implements AnalysedNode {
  /** null only on a root that was made without a position. */
  board: BoardArray | null
  /** May still be empty: call `getFen` to read it. */
  fen: string
  /** Empty at the root. */
  move: string
  comment: string
  next: MoveTreeNode[]
  /** Which move of `next` continues the main line. An index that doesn't exist means the first. */
  defaultIndex: number
  /** A random id, empty at the root. It isn't stored: a tree that is read again has new ids. */
  moveId: string
  /** The side that made the move. At the root: the side that isn't to move. */
  side: Side | ''
  /** At the root, both points are off the board. */
  moveCord: MoveCord
  isCapture: boolean
  parent: MoveTreeNode | null

  scoreInfo: ScoreInfo | null
  engineMoves: EngineMove[] | null
  classification: MoveClass | null = null
  mateDelayed: MateDelay | null = null
  specialReview?: SpecialReview | null
  specialMoveEvidence?: SpecialMoveEvidence | null
  pieceBest?: PieceBest | null
  thoroughDepth?: number | null
  thoroughTruncated?: boolean
  analysisParams?: AnalysisParams | null

  /** Remembered, since move lists ask for all names again after each move. */
  private moveName?: string

  constructor(options: MoveTreeNodeOptions = {}, parent: MoveTreeNode | null = null) {
    const scored = parseScoreAnnotation(options.comment)
    const annotated = parseMovesAnnotation(scored.comment)
    this.board = options.board ?? null
    this.fen = options.fen ?? ''
    this.move = options.move ?? ''
    this.comment = annotated.comment
    this.next = []
    this.defaultIndex = options.defaultIndex ?? 0
    this.moveId = options.moveId ?? ''
    this.side = options.side ?? ''
    this.moveCord = options.moveCord ?? uciMoveToMoveCord(this.move)
    this.isCapture = options.isCapture ?? false
    this.parent = parent
    this.scoreInfo = scored.scoreInfo
    this.engineMoves = annotated.engineMoves
    this.completeData()
    if (EVAL_ANNOTATION_PATTERN.test(options.comment ?? '')) this.turnWrittenScore()
  }

  /** "[%eval]" always gives Red's score. Here a score is that of the side to move. */
  private turnWrittenScore(): void {
    if (!this.scoreInfo || this.side !== 'w') return
    this.scoreInfo.score = orientScore(this.scoreInfo.score, 'b', false)
  }

  /**
   * Fills in what the options didn't give: the id, and the position. That comes from the position text, or from the
   * parent's position and the move.
   */
  completeData(): void {
    if (this.move && !this.moveId) this.moveId = Utils.getRandomId(MOVE_ID_LENGTH)
    if (this.fen) {
      this.readFen()
    } else if (this.move && this.parent) {
      this.playFrom(this.parent)
    }
  }

  private readFen(): void {
    if (this.board) return
    this.board = fenToBoard(this.fen)
    this.side = oppositeSide(fenToTurn(this.fen))
  }

  private playFrom(parent: MoveTreeNode): void {
    const before = parent.board ?? fenToBoard(parent.fen)
    const [from, to] = this.moveCord
    if (getPiece(before, to) !== 0) this.isCapture = true
    this.side = getSide(getPiece(before, from))
    this.board = makeMove(before, this.moveCord)
  }

  getFen(): string | null {
    if (!this.fen && this.board) this.fen = boardToFen(this.board, this.side === 'b' ? 'w' : 'b')
    return this.fen || null
  }

  isMoveExists(move: string): boolean {
    return this.getChildByUciMove(move) !== null
  }

  getChildByUciMove(move: string): MoveTreeNode | null {
    return this.next.find((child) => child.move === move) ?? null
  }

  getChildByMoveId(moveId: string): MoveTreeNode | null {
    return this.next.find((child) => child.moveId === moveId) ?? null
  }

  addChild(node: MoveTreeNode): MoveTreeNode {
    node.parent = this
    this.next.push(node)
    return node
  }

  getRoot(): MoveTreeNode {
    return findRoot<MoveTreeNode>(this)
  }

  getPrev(): MoveTreeNode {
    return this.parent ?? this
  }

  getNext(): MoveTreeNode {
    return defaultChild<MoveTreeNode>(this) ?? this
  }

  /** This node and its alternatives. It is the parent's own list: if you change it, you change the tree. */
  getSiblings(): MoveTreeNode[] {
    return this.parent?.next ?? [this]
  }

  getSiblingsWithoutSelf(): MoveTreeNode[] {
    return this.getSiblings().filter((sibling) => sibling !== this)
  }

  getLeaf(): MoveTreeNode {
    return findLeaf<MoveTreeNode>(this)
  }

  findNodeByMoveId(top: MoveTreeNode, moveId: string): MoveTreeNode | null {
    for (const node of walkPreOrder(top)) {
      if (node.moveId === moveId) return node
    }
    return null
  }

  /** Compares the board and the move, but not the side to move. An empty move finds the root. */
  findNodeByFenAndMove(top: MoveTreeNode, fen: string, move: string): MoveTreeNode | null {
    const board = boardField(fen)
    for (const node of walkPreOrder(top)) {
      if (node.move === move && boardField(node.getFen() ?? '') === board) return node
    }
    return null
  }

  countNodes(): number {
    let count = 0
    for (const _ of walkPreOrder<MoveTreeNode>(this)) count += 1
    return count
  }

  countNodesWithComment(): number {
    return this.countSubtreeStats().comments
  }

  countVariants(): number {
    return this.countSubtreeStats().variants
  }

  /** Counts the positions that go on in more than one way, and the comments. */
  countSubtreeStats(): { variants: number; comments: number } {
    const stats = { variants: 0, comments: 0 }
    for (const node of walkPreOrder<MoveTreeNode>(this)) {
      if (node.next.length > 1) stats.variants += 1
      if (node.comment) stats.comments += 1
    }
    return stats
  }

  /** The Chinese name of the move, untranslated. Throws when no piece can make it. */
  getMoveName(): string {
    if (!this.parent) return ''
    this.moveName ??= getChineseMoveName(this.parent.getFen(), this.move)
    return this.moveName
  }

  /** Moves one of this node's siblings up or down in their order. */
  adjustMoveRank(moveId: string, step = 1): void {
    const index = this.getSiblings().findIndex((sibling) => sibling.moveId === moveId)
    if (index >= 0) this.moveToRank(moveId, index + step)
  }

  /** Moves one of this node's siblings to another place in their order. The main line stays the same. */
  moveToRank(moveId: string, index: number): boolean {
    if (!this.parent) return false
    const siblings = this.parent.next
    const oldIndex = siblings.findIndex((sibling) => sibling.moveId === moveId)
    const newIndex = Math.min(Math.max(index, 0), siblings.length - 1)
    if (oldIndex < 0 || newIndex === oldIndex) return false

    const main = siblings[this.parent.defaultIndex]
    const [moved] = siblings.splice(oldIndex, 1)
    siblings.splice(newIndex, 0, moved)
    if (main) this.parent.defaultIndex = siblings.indexOf(main)
    return true
  }

  /** Writes the whole tree as the text that is stored; any of its nodes will do. Analysis isn't in it. */
  serialize(): string {
    return nodeToData_DhtmlXQ(moveTreeToPlain(this.getRoot()))
  }

  /** Reads a stored text, and throws if it holds no game. `analysis` is used only if it belongs to this text. */
  static deserialize(text: string, analysis: unknown = null): MoveTreeNode {
    if (!text.includes('[DhtmlXQ')) throw new Error('Text holds no game')
    const root = plainToMoveTree(dataToNode_DhtmlXQ(text))
    applyAnalysisCache(root, analysis, text)
    return root
  }

  /** The nodes of a subtree, children before their parent. `withRoot` includes the root of the tree. */
  static collectNodesPostOrder(top: MoveTreeNode, withRoot = false): MoveTreeNode[] {
    return listPostOrder(top).filter((node) => withRoot || node.parent !== null)
  }
}

/**
 * Copies a node and everything below it into plain objects, as the writers of record formats take them. Analysis
 * isn't copied.
 */
export function moveTreeToPlain(node: MoveTreeNode): PlainMoveNode {
  const fen = node.getFen()
  const top: PlainMoveNode = { ...(fen && { fen }), ...toPlainFields(node) }
  const pending: [MoveTreeNode, PlainMoveNode][] = [[node, top]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [at, plain] = pair
    for (const child of at.next) {
      const plainChild = toPlainFields(child)
      plain.next.push(plainChild)
      pending.push([child, plainChild])
    }
  }
  return top
}

function toPlainFields({ move, comment, defaultIndex }: MoveTreeNode): PlainMoveNode {
  return { ...(move && { move }), comment, next: [], defaultIndex }
}

/**
 * Makes a move tree from what a record reader returns. Scores in the comments become analysis. The top node gets
 * `parent`, but isn't added to the moves of `parent`.
 */
export function plainToMoveTree(
  plain: PlainMoveNode,
  parent: MoveTreeNode | null = null,
): MoveTreeNode {
  const fen = plain.fen ? adoptFen(plain.fen) : parent ? '' : START_FEN
  const top = new MoveTreeNode({ ...plain, fen }, parent)
  const pending: [PlainMoveNode, MoveTreeNode][] = [[plain, top]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [plainNode, node] = pair
    for (const plainChild of plainNode.next) {
      pending.push([plainChild, node.addChild(new MoveTreeNode(plainChild, node))])
    }
  }
  return top
}

/** Makes the moves that lead to a node the main line. */
export function promotePath(node: MoveTreeNode): void {
  for (let at = node; at.parent; at = at.parent) at.parent.defaultIndex = at.parent.next.indexOf(at)
}

/**
 * Calls `run` while the first move is the main line everywhere, and then restores the tree. So what `run` writes
 * doesn't depend on the variation that the user looked at last.
 */
export function withDefaultIndexZero<Result>(root: MoveTreeNode, run: () => Result): Result {
  const changed: [MoveTreeNode, number][] = []
  for (const node of walkPreOrder(root)) {
    if (node.defaultIndex === 0) continue
    changed.push([node, node.defaultIndex])
    node.defaultIndex = 0
  }
  try {
    return run()
  } finally {
    for (const [node, index] of changed) node.defaultIndex = index
  }
}
