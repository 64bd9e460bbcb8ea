/*
 * Checks move names from the Chinese form to its translations, mostly on small boards that hold
 * one kind of piece. Such boards bring out the rules for several like pieces on a file.
 */
import { describe, expect, it } from 'vitest'
import { getChineseMoveName, getSerialLocalMoveNameList, translateMoveName } from './moveNames'
import { ChessPiece, PieceToCharMap } from './pieces'
import { boardToFen, getEmptyBoard, START_FEN } from './position'

/** A position with one kind of piece on the given points; the side field always says red. */
function positionWith(piece: number, points: string): string {
  const board = getEmptyBoard()
  for (const point of points.split(' ')) {
    // Ranks count up from the bottom but rows from the top: "c4" is row 5, file 2, so index 47.
    board[(9 - Number(point[1])) * 9 + 'abcdefghi'.indexOf(point[0])] = piece
  }
  return boardToFen(board)
}

describe('move names', () => {
  const { RED_ADVISOR, RED_PAWN, BLACK_PAWN, RED_ROOK, BLACK_ROOK } = ChessPiece

  // With four pawns on a file, the number counts from the mover's own front. For c6 on c4 to c7,
  // red has one pawn ahead and gets 二, while black has two and gets 三. With pairs on files c and
  // g, the file number replaces the piece name: c is 9 - 2 = 7.
  it.each([
    [START_FEN, 'h2e2', '炮二平五', 'C2=5', 'P2-5'],
    [START_FEN, 'b9c7', '马２进３', 'n2+3', 'm2.3'],
    [START_FEN, 'e0e1', '帅五进一', 'K5+1', 'TG5.1'],
    [START_FEN, 'e9e8', '将５进１', 'k5+1', 'tg5.1'],
    [positionWith(RED_ROOK, 'e3 e5'), 'e5e7', '前车进二', '+R+2', '.X.2'],
    [positionWith(RED_ROOK, 'e3 e5'), 'e3e4', '后车进一', '-R+1', '/X.1'],
    [positionWith(BLACK_ROOK, 'e3 e5'), 'e3e2', '前车进１', '+r+1', '.x.1'],
    [positionWith(RED_PAWN, 'c4 c5 c6'), 'c5b5', '中兵平八', '=P=8', '-B-8'],
    [positionWith(RED_PAWN, 'c5 c6 g5 g6'), 'c6c7', '前七进一', '+7+1', '.7.1'],
    [positionWith(RED_PAWN, 'c5 c6 e5'), 'e5e6', '兵五进一', 'P5+1', 'B5.1'],
    [positionWith(RED_PAWN, 'c4 c5 c6 c7'), 'c6b6', '二兵平八', '2P=8', '2B-8'],
    [positionWith(BLACK_PAWN, 'c4 c5 c6 c7'), 'c6d6', '三卒平４', '3p=4', '3b-4'],
    [positionWith(BLACK_PAWN, 'c4 c5 c6 c7'), 'c4d4', '前卒平４', '+p=4', '.b-4'],
    [positionWith(RED_ADVISOR, 'd0 d2'), 'd2e1', '仕六退五', 'A6-5', 'S6/5'],
  ])('names %s %s as %s', (fen, move, chinese, english, vietnamese) => {
    const name = getChineseMoveName(fen, move)
    expect(name).toBe(chinese)
    // There is no table for zh-CN, so the name comes back as it is.
    expect(translateMoveName(name, 'zh-CN')).toBe(chinese)
    expect(translateMoveName(name, 'en-US')).toBe(english)
    expect(translateMoveName(name, 'vi-VN')).toBe(vietnamese)
  })

  it('keeps Chinese numbers in traditional characters', () => {
    expect(translateMoveName('后车进１', 'zh-TW')).toBe('後車進１')
  })

  it('translates a lone piece name as red, whoever owns it', () => {
    // Black is told by the fourth character, which a lone name lacks, so the result is in
    // capitals.
    expect(translateMoveName('卒', 'en-US')).toBe(PieceToCharMap[ChessPiece.RED_PAWN])
    expect(translateMoveName('将', 'vi-VN')).toBe('TG')
  })

  it('gives back a move that can have no name, and throws when no piece moves', () => {
    expect(getChineseMoveName('', 'h2e2')).toBe('h2e2')
    expect(getChineseMoveName(START_FEN, 'h2e')).toBe('h2e')
    // The point e4 is empty at the start.
    expect(() => getChineseMoveName(START_FEN, 'e4e5')).toThrow('e4e5')
    expect(() => getChineseMoveName('9/9 w', 'e4e5')).toThrow('2 ranks')
  })

  it('names a line of moves, each in the position before it', () => {
    const line = ['h2e2', 'h9g7', 'e2e6']
    // The third move starts from e2, where the cannon stands only after the first; named from the
    // starting position, it would throw.
    expect(getSerialLocalMoveNameList(START_FEN, line, 'en-US')).toEqual(['C2=5', 'n8+7', 'C5+4'])
  })
})
