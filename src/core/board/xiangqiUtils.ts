import { MoveType } from '@/core/types'
import { getBoardDiff } from './boardDiff'
import { checkEngineSupport } from './engineSupport'
import {
  FigureNames,
  getChineseMoveName,
  getSerialLocalMoveNameList,
  translateMoveName,
} from './moveNames'
import { makeMove, makeMoveByUci, moveCordToUciMove, uciMoveToMoveCord } from './moves'
import {
  CharToPieceMap,
  ChessPiece,
  ChessPieceSide,
  ChessPieceType,
  getSide,
  getType,
  PieceToCharMap,
} from './pieces'
import {
  boardToFen,
  fastCopyBoard,
  fenToBoard,
  fenToTurn,
  getBoardString,
  getEmptyBoard,
  mayBeTablebaseFen,
  ValidateFen,
} from './position'

/** Boards, positions, moves and their names in one stateless object. */
export const XiangqiUtils = {
  name: 'XiangqiUtils',
  ChessPiece,
  ChessPieceType,
  ChessPieceSide,
  CharToPieceMap,
  PieceToCharMap,
  MoveType,
  FigureNames,
  getEmptyBoard,
  getChineseMoveName,
  ValidateFen,
  checkEngineSupport,
  mayBeTablebaseFen,
  moveCordToUciMove,
  translateMoveName,
  uciMoveToMoveCord,
  fenToBoard,
  getSide,
  getType,
  fenToTurn,
  makeMove,
  makeMoveByUci,
  boardToFen,
  fastCopyBoard,
  getSerialLocalMoveNameList,
  getBoardDiff,
  getBoardString,
} as const
