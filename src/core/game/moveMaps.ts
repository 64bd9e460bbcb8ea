import { ChessPieceType, getSide, getType } from '@/core/board/pieces'
import { getEmptyBoard, getPiece, isOnBoard } from '@/core/board/position'
import { type BoardArray, MoveType, type Point, type Side } from '@/core/types'
import { findPalaceSide, listReach } from './reach'
import { toIndex } from './steps'

/** A `MoveType` for every point of the board: what one piece can do there. */
export type MoveMap = BoardArray

export function setMoveMap(map: MoveMap, point: Point, type: number): void {
  if (isOnBoard(...point)) map[toIndex(point)] = type
}

function judgePiece(piece: number, side: Side): MoveType {
  if (piece === 0) return MoveType.NORMAL
  return getSide(piece) === side ? MoveType.BLOCK : MoveType.CAPTURE
}

/** What a point means to a side that wants to go there. */
export function getValidType(board: BoardArray, side: Side, point: Point): MoveType {
  return isOnBoard(...point) ? judgePiece(getPiece(board, point), side) : MoveType.INVALID
}

type MapMoves = (board: BoardArray, side: Side, point: Point) => MoveMap

function mapReachOf(type: number): MapMoves {
  const showsOwnPieces = type === ChessPieceType.KNIGHT
  return (board, side, point) => {
    const map = getEmptyBoard()
    if (!isOnBoard(...point)) return map
    for (const to of listReach(board, side, toIndex(point), type)) {
      const judgement = judgePiece(board[to], side)
      if (judgement !== MoveType.BLOCK || showsOwnPieces) map[to] = judgement
    }
    return map
  }
}

export const getValidMoveMapRooks = mapReachOf(ChessPieceType.ROOK)
export const getValidMoveMapKnights = mapReachOf(ChessPieceType.KNIGHT)
export const getValidMoveMapAdvisors = mapReachOf(ChessPieceType.ADVISOR)
export const getValidMoveMapBishops = mapReachOf(ChessPieceType.BISHOP)
export const getValidMoveMapKings = mapReachOf(ChessPieceType.KING)
export const getValidMoveMapCannons = mapReachOf(ChessPieceType.CANNON)
export const getValidMoveMapPawns = mapReachOf(ChessPieceType.PAWN)

/** Where the piece on a point can go; whether its own king is safe then isn't asked. */
export function getValidMoveMap(board: BoardArray, point: Point): MoveMap {
  const piece = getPiece(board, point)
  return mapReachOf(getType(piece))(board, getSide(piece), point)
}

/** Whose king stands in the palace of the half in which the point lies; empty for nobody's. */
export function getSideByKing(board: BoardArray, point: Point): Side | '' {
  return findPalaceSide(board, toIndex(point))
}
