import { getBoardDiff, type MovedPiece, type PlacedPiece } from '@/core/board/boardDiff'
import { oppositeSide } from '@/core/board/pieces'
import { fastCopyBoard, getEmptyBoard, getPiece } from '@/core/board/position'
import { toIndex, toPoint } from '@/core/game/steps'
import type { BoardArray, MoveCord, Point, Side } from '@/core/types'
import { PieceSprite } from './motion/pieceSprite'
import { isSameSquare, type Spot } from './squares'

/** A way between tray and board; without an end the piece's square stands in. */
export interface TrayFlight {
  from?: Spot | null
  to?: Spot | null
}

/**
 * A position and the sprites that show it. Every change reaches both, so that it is seen as a
 * movement. Nothing here asks whether a move is legal.
 */
export class BoardPosition {
  /** Replaced, never written to: whoever watches it sees every change. */
  chessBoard = getEmptyBoard()
  turn: Side = 'w'
  /** One for each piece, and captured ones until their capturer has arrived. */
  chessPieces: PieceSprite[] = []

  constructor(private readonly isMotionReduced: () => boolean) {}

  /** Shows another position: as movements where it is clear what moved, else at once. */
  setPosition(board: BoardArray, turn: Side): void {
    const { newPieces, removedPieces, movedPieces } = getBoardDiff(this.chessBoard, board)
    if (areUnmistakable(movedPieces)) this.animate(newPieces, removedPieces, movedPieces)
    if (!this.isShown(board)) this.chessPieces = standingSprites(board)
    this.chessBoard = fastCopyBoard(board)
    this.turn = turn
  }

  /** `result` is what a covered piece turns out to be. */
  makeMove([from, to]: MoveCord, result = 0): void {
    const piece = getPiece(this.chessBoard, from)
    const shown = result || piece
    const mover = this.spriteOn(from)
    this.capture(to, mover)
    mover?.setTarget(to)
    if (mover && shown !== piece) this.turnOver(mover, shown)
    this.change([from, 0], [to, shown])
    this.toggleTurn()
  }

  undoMove([from, to]: MoveCord, captured = 0): void {
    this.spriteOn(to)?.setTarget(from)
    if (captured !== 0) this.chessPieces.push(new PieceSprite(to, captured))
    this.change([from, getPiece(this.chessBoard, to)], [to, captured])
    this.toggleTurn()
  }

  toggleTurn(): void {
    this.turn = oppositeSide(this.turn)
  }

  /** `piece` is what the piece becomes on its new square. One that was dropped there is there already. */
  movePiece([from, to]: MoveCord, piece: number, isDropped = false): void {
    const mover = this.spriteOn(from)
    this.capture(to, mover)
    if (mover) {
      mover.piece = piece
      if (isDropped) mover.position = to
      mover.setTarget(to)
    }
    this.change([from, 0], [to, piece])
  }

  /** With a flight the piece comes in from there. */
  setPiece(square: Point, piece: number, flight?: TrayFlight): void {
    this.capture(square)
    const sprite = new PieceSprite(square, piece)
    if (flight) fly(sprite, flight)
    this.chessPieces.push(sprite)
    this.change([square, piece])
  }

  removePiece(square: Point, flight: TrayFlight): void {
    const sprite = this.spriteOn(square)
    if (sprite) {
      sprite.captured = true
      sprite.removing = true
      fly(sprite, flight)
    }
    this.change([square, 0])
  }

  spriteOn(square: Point): PieceSprite | undefined {
    return this.chessPieces.find(
      ({ logicPos, captured }) => !captured && isSameSquare(logicPos, square),
    )
  }

  /** What the sprites show, which is the position unless something went wrong. */
  getBoardFromPieces(): BoardArray {
    const board = getEmptyBoard()
    for (const { logicPos, piece, captured } of this.chessPieces) {
      if (!captured) board[toIndex(logicPos)] = piece
    }
    return board
  }

  /** Sprites of pieces that nobody has captured. */
  countValidPieces(): number {
    return this.chessPieces.filter(({ captured }) => !captured).length
  }

  /** Moves every sprite on; true while some piece has further to go. `duration` is a movement's, in seconds. */
  advance(duration: number, time: number): boolean {
    for (const sprite of this.chessPieces) sprite.update(duration, time)
    this.dropCaptured()
    return this.chessPieces.some((sprite) => sprite.isInAnimation || sprite.isFlipping(time))
  }

  private animate(added: PlacedPiece[], removed: PlacedPiece[], moved: MovedPiece[]): void {
    // All are looked up before the first one leaves its square.
    const movers = moved.map((move) => ({ move, sprite: this.spriteOn([move.fromX, move.fromY]) }))
    for (const { x, y } of removed) this.capture([x, y])
    for (const { move, sprite } of movers) {
      sprite?.setTarget([move.toX, move.toY])
      if (sprite && move.flipFrom !== undefined) this.turnOver(sprite, move.piece)
    }
    for (const { piece, x, y } of added) {
      const sprite = new PieceSprite([x, y], piece)
      sprite.setTarget([x, y])
      // Under the others: a piece that comes back lies below the one that had captured it.
      this.chessPieces.unshift(sprite)
    }
  }

  private capture(square: Point, capturer?: PieceSprite): void {
    const sprite = this.spriteOn(square)
    if (sprite && sprite !== capturer) sprite.captured = true
  }

  private turnOver(sprite: PieceSprite, piece: number): void {
    if (this.isMotionReduced()) sprite.piece = piece
    else sprite.setFlip(piece)
  }

  private dropCaptured(): void {
    for (let i = this.chessPieces.length - 1; i >= 0; i--) {
      const sprite = this.chessPieces[i]
      if (sprite.captured && !this.isStillSeen(sprite)) this.chessPieces.splice(i, 1)
    }
  }

  /** A captured piece lies there until the one that takes its square has arrived. */
  private isStillSeen({ removing, isInAnimation, logicPos }: PieceSprite): boolean {
    if (removing) return isInAnimation
    return this.chessPieces.some(
      ({ captured, target }) => !captured && isSameSquare(target, logicPos),
    )
  }

  private change(...squares: [square: Point, piece: number][]): void {
    const board = fastCopyBoard(this.chessBoard)
    for (const [square, piece] of squares) board[toIndex(square)] = piece
    this.chessBoard = board
  }

  private isShown(board: BoardArray): boolean {
    const shown = this.getBoardFromPieces()
    return (
      this.countValidPieces() === board.filter((piece) => piece !== 0).length &&
      board.every((piece, index) => piece === shown[index])
    )
  }
}

/** Of two like pieces that moved at once nobody can say which one went where. */
function areUnmistakable(moved: MovedPiece[]): boolean {
  return new Set(moved.map(({ piece }) => piece)).size === moved.length
}

function standingSprites(board: BoardArray): PieceSprite[] {
  return Array.from(board, (piece, index) => new PieceSprite(toPoint(index), piece)).filter(
    ({ piece }) => piece !== 0,
  )
}

function fly(sprite: PieceSprite, { from = null, to = null }: TrayFlight): void {
  sprite.setTarget(sprite.logicPos)
  sprite.trayFrom = from
  sprite.trayTo = to
}
