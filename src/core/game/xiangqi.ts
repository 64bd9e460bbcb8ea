import { isMoveText, makeMove, moveCordToUciMove, uciMoveToMoveCord } from '@/core/board/moves'
import { getSide, oppositeSide } from '@/core/board/pieces'
import {
  adoptFen,
  boardToFen,
  fenToBoard,
  fenToTurn,
  getEmptyBoard,
  getPiece,
  shortFen,
  START_FEN,
} from '@/core/board/position'
import { Utils } from '@/core/board/utils'
import { clamp } from '@/core/numbers'
import { MOVE_ID_LENGTH, MoveTreeNode, promotePath } from '@/core/tree/moveTreeNode'
import type { BoardArray, MoveCord, MoveType, Point, Side } from '@/core/types'
import { createMoveObject, listMoves, type MoveObject } from './moveList'
import {
  getSideByKing,
  getValidMoveMap,
  getValidMoveMapAdvisors,
  getValidMoveMapBishops,
  getValidMoveMapCannons,
  getValidMoveMapKings,
  getValidMoveMapKnights,
  getValidMoveMapPawns,
  getValidMoveMapRooks,
  getValidType,
  setMoveMap,
} from './moveMaps'
import {
  canFollow,
  getAllPossibleMoveCords,
  getAllPossibleUciMoves,
  getMoveType,
  isCheckmated,
  isInCheck,
  isKingCapturable,
  isKingPosValid,
  isStalemated,
} from './rules'
import {
  type BoardView,
  type MoveTreeParts,
  readStoredGame,
  type StoredGame,
  writeMoveTreeParts,
  writeMoveTreePtr,
} from './storedGame'

/** What `makeMove` returns. If the move was in the tree already, its node there keeps another id. */
export interface PlayedMove {
  moveId: string
  board: BoardArray
  side: Side
  moveCord: MoveCord
  move: string
  isCapture: boolean
  moveType: MoveType
}

/** Called with the current node when everything else is done. `isNewMove` is given only after a move was played. */
export type MoveTreeChangeHandler = (current: MoveTreeNode, isNewMove?: true) => void

/** One game: a move tree and its current node, to which `board`, `turn` and `lastMove` belong. */
export class Xiangqi {
  /** The language of the moves' names in lists. */
  language = 'zh-CN'
  board: BoardArray = getEmptyBoard()
  turn: Side = 'w'
  lastMove: MoveCord | null = null
  /** The current node, not the root. */
  moveTree = new MoveTreeNode()
  boardView: BoardView = { flipBoard: false, flipHorizontal: false }
  /** The position text from the last game that was restored. Moves don't change it. */
  fen = ''
  onMoveTreeChange: MoveTreeChangeHandler | null = null

  readonly getMoveType = getMoveType
  readonly isKingPosValid = isKingPosValid
  readonly isInCheck = isInCheck
  readonly isCheckmated = isCheckmated
  readonly isStalemated = isStalemated
  readonly getValidType = getValidType
  readonly getValidMoveMap = getValidMoveMap
  readonly getValidMoveMapRooks = getValidMoveMapRooks
  readonly getValidMoveMapKnights = getValidMoveMapKnights
  readonly getValidMoveMapAdvisors = getValidMoveMapAdvisors
  readonly getValidMoveMapBishops = getValidMoveMapBishops
  readonly getValidMoveMapKings = getValidMoveMapKings
  readonly getValidMoveMapCannons = getValidMoveMapCannons
  readonly getValidMoveMapPawns = getValidMoveMapPawns
  readonly getSideByKing = getSideByKing
  readonly getPiece = getPiece
  readonly setMoveMap = setMoveMap
  readonly isKingCapturable = isKingCapturable
  readonly getAllPossibleMoveCords = getAllPossibleMoveCords
  readonly getAllPossibleUciMoves = getAllPossibleUciMoves
  readonly createMoveObject = createMoveObject

  /** Takes a position text. Moves may follow in it. */
  constructor(fen: string = START_FEN) {
    this.newGame(fen)
  }

  /** Throws as `parseFen` does, but only after it has told everybody of the new game. */
  newGame(fen: string = START_FEN): void {
    this.boardView = { flipBoard: false, flipHorizontal: false }
    try {
      this.parseFen(fen)
    } finally {
      this.notify()
    }
  }

  /** Throws at a move that can't be played. The moves before it stay played. */
  parseFen(text: string): void {
    const [position, moves = ''] = text.split('moves')
    const fen = adoptFen(position)
    const turn = fenToTurn(fen)
    this.moveTree = new MoveTreeNode({ board: fenToBoard(fen), side: oppositeSide(turn) })
    this.showNode()
    this.lastMove = null
    for (const move of splitMoves(moves)) this.addMove(...this.moveStringToPos(move))
  }

  /** Plays a move and makes it the main line. It checks only whose piece it is: ask `getMoveType` first. */
  makeMove(from: Point, to: Point): PlayedMove {
    const played = this.addMove(from, to)
    this.onMoveTreeChange?.(this.moveTree, true)
    return played
  }

  private addMove(from: Point, to: Point): PlayedMove {
    const piece = getPiece(this.board, from)
    if (piece === 0) throw new Error('No piece at from position')
    if (getSide(piece) !== this.turn) throw new Error('Piece does not belong to side to move')

    const moveCord: MoveCord = [from, to]
    const played: PlayedMove = {
      moveId: Utils.getRandomId(MOVE_ID_LENGTH),
      board: makeMove(this.board, moveCord),
      side: this.turn,
      moveCord,
      move: moveCordToUciMove(moveCord),
      isCapture: getPiece(this.board, to) !== 0,
      moveType: getMoveType(this.board, moveCord),
    }
    const before = this.moveTree
    const node =
      before.getChildByUciMove(played.move) ?? before.addChild(new MoveTreeNode(played, before))
    this.enterMainLine(node)
    this.showNode()
    return played
  }

  makeMoveByString(move: string): PlayedMove {
    return this.makeMove(...this.moveStringToPos(move))
  }

  /** A text that is no move gives points off the board, from which nothing can be played. */
  moveStringToPos(move: string): MoveCord {
    return uciMoveToMoveCord(isMoveText(move) ? move : '')
  }

  getSideByMoveString(move: string): Side {
    return getSide(getPiece(this.board, this.moveStringToPos(move)[0]))
  }

  isPositionValid(board: BoardArray, side: Side = this.turn): boolean {
    return !isInCheck(board, oppositeSide(side)) && isKingPosValid(board)
  }

  /** Starts a new tree from the position on the board. */
  resetMoveList(): void {
    this.moveTree = new MoveTreeNode({ fen: this.getFen() })
    this.lastMove = null
    this.notify()
  }

  setPiece(point: Point, piece: number): void {
    setMoveMap(this.board, point, piece)
    this.resetMoveList()
  }

  removePiece(point: Point): void {
    this.setPiece(point, 0)
  }

  movePiece(from: Point, to: Point): void {
    this.board = makeMove(this.board, [from, to])
    this.resetMoveList()
  }

  getFen(): string {
    return boardToFen(this.board, this.turn)
  }

  /**
   * The position for the engine: the last capture's, and the moves since. Repetitions can't reach back
   * beyond a capture. A record may hold a move that can't be played, with which the engine would refuse
   * all that follows: then the position after it is the first.
   */
  getFenWithMoveByNode(node: MoveTreeNode): string {
    const moves: string[] = []
    let base = node
    while (!base.isCapture && base.parent && isPlayable(base, base.parent)) {
      moves.push(base.move)
      base = base.parent
    }
    const fen = shortFen(base.getFen() ?? '')
    return moves.length > 0 ? `${fen} moves ${moves.toReversed().join(' ')}` : fen
  }

  getFenWithMove(): string {
    return this.getFenWithMoveByNode(this.moveTree)
  }

  getFenWithFullMove(separator = ' '): string {
    const fen = this.moveTree.getRoot().getFen() ?? ''
    const moves = this.getFullMoveList()
    return moves.length > 0 ? `${fen} moves ${moves.join(separator)}` : fen
  }

  getFullMoveList(): string[] {
    return this.getMoveListByTree(this.moveTree, false).map(({ move }) => move)
  }

  gotoHistory({ moveId }: Pick<MoveObject, 'moveId'>): void {
    this.gotoHistoryByMoveId(moveId)
  }

  /** Reaches the moves of the current line and their direct alternatives: what a move list shows. */
  gotoHistoryByMoveId(moveId: string): void {
    this.enterMainLine(this.findOnLine(moveId) ?? this.moveTree)
    this.showNode()
    this.notify()
  }

  private findOnLine(moveId: string): MoveTreeNode | null {
    let node: MoveTreeNode | null = this.moveTree.getLeaf()
    for (; node; node = node.parent) {
      if (node.moveId === moveId) return node
      const sibling = node.getSiblings().findLast((other) => other.moveId === moveId)
      if (sibling) return sibling
    }
    return null
  }

  findSiblingByMoveId(moveId: string): MoveTreeNode | null {
    return this.moveTree.getSiblings().find((sibling) => sibling.moveId === moveId) ?? null
  }

  /** Steps through the alternatives of the current move; past either end it starts over at the other. */
  gotoSibling(step = 1): void {
    const { parent } = this.moveTree
    if (!parent) return
    const last = parent.next.length - 1
    const index = parent.defaultIndex + step
    parent.defaultIndex = index > last ? 0 : index < 0 ? last : index
    this.goto(parent.next[parent.defaultIndex])
  }

  /** Reaches any node of the tree and makes the way there the main line. */
  gotoNode(node: MoveTreeNode): void {
    promotePath(node)
    this.goto(node)
  }

  /** Goes to the end of the current line. */
  restoreHistory(): void {
    this.goto(this.moveTree.getLeaf())
  }

  /**
   * Removes a move and all that follows it. It must not lie before the current move. If it was on the main line,
   * that goes on through the move that the board shows then.
   */
  deleteMove(node: MoveTreeNode | null | undefined): void {
    const parent = node?.parent
    if (!parent) return
    const remaining = parent.next.filter(({ moveId }) => moveId !== node.moveId)
    const current = node === this.moveTree ? (remaining[0] ?? parent) : this.moveTree
    const main = node === parent.getNext() ? current : parent.getNext()
    parent.next = remaining
    parent.defaultIndex = clamp(remaining.indexOf(main), 0, remaining.length - 1)
    this.goto(current)
  }

  /** Puts the start position on the board and leaves the tree alone. */
  initBoard(): void {
    this.fen = START_FEN
    this.board = fenToBoard(START_FEN)
  }

  /**
   * Restores a stored game and returns true. false means that its texts can't be read. Then the board shows a new
   * game, or still the one from before if the record holds no tree: don't save either over the stored one. An empty
   * text changes nothing, and returns undefined.
   */
  deserialize(treeText: string | null | undefined, ptrText: string | null): boolean | undefined {
    if (!treeText) return undefined
    const stored = readStoredGame(treeText, ptrText)
    if (stored) {
      this.showStoredGame(stored)
    } else {
      this.newGame()
      this.notify()
    }
    return Boolean(stored?.current)
  }

  /** Restores a stored game as well, but keeps the one from before if the texts hold none. */
  openStoredGame(treeText: string, ptrText: string): boolean {
    const stored = readStoredGame(treeText, ptrText)
    if (!stored?.current) return false
    this.showStoredGame(stored)
    return true
  }

  private showStoredGame({ boardView, fen, current }: StoredGame): void {
    this.boardView = boardView
    this.fen = fen
    this.moveTree = current ?? this.moveTree
    this.showNode()
    this.notify()
  }

  serializeMoveTreeParts(): MoveTreeParts {
    return writeMoveTreeParts(this.moveTree.getRoot())
  }

  serializeMoveTree(): string {
    return JSON.stringify(this.serializeMoveTreeParts())
  }

  serializeMoveTreePtr(): string {
    return JSON.stringify(writeMoveTreePtr(this.moveTree, this.boardView))
  }

  getMoveListByTree(node: MoveTreeNode, withNames = true): MoveObject[] {
    return listMoves(node, withNames ? this.language : null)
  }

  getMoveList(): MoveObject[] {
    return this.getMoveListByTree(this.moveTree)
  }

  /** The current node's own board, not a copy. */
  getBoard(): BoardArray {
    return this.moveTree.board ?? this.board
  }

  gotoStart(): void {
    this.moveTree = this.moveTree.getRoot()
    this.showNode()
    this.lastMove = null
    this.notify()
  }

  undoMove(): void {
    this.goto(this.moveTree.getPrev())
  }

  redoMove(): boolean {
    if (this.moveTree.next.length === 0) return false
    this.goto(this.moveTree.getNext())
    return true
  }

  private goto(node: MoveTreeNode): void {
    this.moveTree = node
    this.showNode()
    this.notify()
  }

  /** Makes a node current and the line through it its parent's main line. */
  private enterMainLine(node: MoveTreeNode): void {
    this.moveTree = node
    if (node.parent) node.parent.defaultIndex = node.parent.next.indexOf(node)
  }

  /** Takes board, turn and last move from the current node. The board is a copy, free to be edited. */
  private showNode(): void {
    const fen = this.moveTree.getFen() ?? ''
    this.lastMove = this.moveTree.moveCord
    this.board = fenToBoard(fen)
    this.turn = fenToTurn(fen)
  }

  private notify(): void {
    this.onMoveTreeChange?.(this.moveTree)
  }
}

/** By their nodes: a long game is asked about the same moves at every step. */
const playableMoves = new WeakMap<MoveTreeNode, boolean>()

function isPlayable(node: MoveTreeNode, parent: MoveTreeNode): boolean {
  let known = playableMoves.get(node)
  if (known === undefined) {
    const before = parent.getFen() ?? ''
    known = canFollow(fenToBoard(before), fenToTurn(before), node.moveCord)
    playableMoves.set(node, known)
  }
  return known
}

/** Moves stand between blanks, or without any in one row. */
function splitMoves(text: string): string[] {
  const words = text.trim().split(/\s+/)
  return words[0].length === 4 ? words : (text.trim().match(/.{4}/g) ?? [])
}
