import type { Side } from '@/core/types'

/** A piece code is side + kind; 0 is an empty point. */
export const ChessPiece = {
  NONE: 0,
  RED_KING: 1,
  RED_ROOK: 2,
  RED_KNIGHT: 3,
  RED_CANNON: 4,
  RED_BISHOP: 5,
  RED_ADVISOR: 6,
  RED_PAWN: 7,
  BLACK_KING: 9,
  BLACK_ROOK: 10,
  BLACK_KNIGHT: 11,
  BLACK_CANNON: 12,
  BLACK_BISHOP: 13,
  BLACK_ADVISOR: 14,
  BLACK_PAWN: 15,
} as const

export const ChessPieceType = {
  KING: 1,
  ROOK: 2,
  KNIGHT: 3,
  CANNON: 4,
  BISHOP: 5,
  ADVISOR: 6,
  PAWN: 7,
} as const

export const ChessPieceSide = { RED: 0, BLACK: 8 } as const

/** For the variant with covered pieces: added to side and kind while the piece is covered. */
export const COVERED_BIT = 16

const KIND_MASK = 7

export const PieceToCharMap: Readonly<Record<number, string>> = {
  [ChessPiece.NONE]: '',
  [ChessPiece.RED_KING]: 'K',
  [ChessPiece.RED_ROOK]: 'R',
  [ChessPiece.RED_KNIGHT]: 'N',
  [ChessPiece.RED_CANNON]: 'C',
  [ChessPiece.RED_BISHOP]: 'B',
  [ChessPiece.RED_ADVISOR]: 'A',
  [ChessPiece.RED_PAWN]: 'P',
  [ChessPiece.BLACK_KING]: 'k',
  [ChessPiece.BLACK_ROOK]: 'r',
  [ChessPiece.BLACK_KNIGHT]: 'n',
  [ChessPiece.BLACK_CANNON]: 'c',
  [ChessPiece.BLACK_BISHOP]: 'b',
  [ChessPiece.BLACK_ADVISOR]: 'a',
  [ChessPiece.BLACK_PAWN]: 'p',
}

export const CharToPieceMap: Readonly<Record<string, number>> = Object.fromEntries(
  Object.entries(PieceToCharMap).map(([code, letter]) => [letter, Number(code)]),
)

/** The empty code counts as red. */
export function getSide(piece: number): Side {
  return piece & ChessPieceSide.BLACK ? 'b' : 'w'
}

export function getType(piece: number): number {
  return piece & KIND_MASK
}

export function oppositeSide(side: Side): Side {
  return side === 'w' ? 'b' : 'w'
}
