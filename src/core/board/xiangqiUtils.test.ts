/*
 * Checks the board helpers through the one object `XiangqiUtils`. A board is a flat list of
 * squares, row by row from black's back rank, and position text, moves, engine support and
 * differences are all tested against that layout. Tests that change or play on the start position
 * make it anew with `fenToBoard`, so none sees another's changes. Senseless text is a subject as
 * well: the helpers answer it with a fixed value and don't throw.
 */
import { describe, expect, it } from 'vitest'
import { fenPositionKey, samePosition, START_FEN } from './position'
import { XiangqiUtils } from './xiangqiUtils'

const {
  boardToFen,
  checkEngineSupport,
  ChessPiece,
  fenToBoard,
  fenToTurn,
  getBoardDiff,
  getEmptyBoard,
  makeMove,
  makeMoveByUci,
  mayBeTablebaseFen,
  ValidateFen,
} = XiangqiUtils

/**
 * Rows of nine from the top, so (7, 7) is 7 * 9 + 7 = 70.
 */
const at = (x: number, y: number) => y * 9 + x

describe('position text', () => {
  it('comes back from the board that it made', () => {
    expect(boardToFen(fenToBoard(START_FEN))).toBe(START_FEN)
    expect(boardToFen(getEmptyBoard(), 'b')).toBe('9/9/9/9/9/9/9/9/9/9 b')
    expect(boardToFen(null)).toBe('')
  })

  it('is the same position whatever its counters say', () => {
    expect(fenPositionKey(`${START_FEN} - - 0 12`)).toBe(START_FEN)
    // Placement without a side counts as red to move.
    expect(samePosition(START_FEN.split(' ')[0], START_FEN)).toBe(true)
    expect(samePosition(START_FEN, START_FEN.replace(' w', ' b'))).toBe(false)
    // Empty text is no position, so it doesn't even equal itself.
    expect(samePosition('', '')).toBe(false)
  })

  it('makes a board of any text, with nothing beyond its edges', () => {
    // Eight blanks and `r` fill the first row, so both `R` fall off. In the second, `X`, `x` and
    // `0` take up no square and `k` lands on file 0. `K` would be an eleventh row.
    const board = fenToBoard('8rRR/Xx0k/9/9/9/9/9/9/9/9/K b')
    const pieces = [...board.entries()].filter(([, piece]) => piece !== 0)
    expect(pieces).toEqual([
      [at(8, 0), ChessPiece.BLACK_ROOK],
      [at(0, 1), ChessPiece.BLACK_KING],
    ])
  })

  it.each([
    ['b', 'b'],
    ['b - - 0 1', 'b'],
    ['w', 'w'],
    ['r', 'w'],
    ['B', 'w'],
  ])('reads the side %j as %s', (side, turn) => {
    expect(fenToTurn(`9/9/9/9/9/9/9/9/9/9 ${side}`)).toBe(turn)
  })

  it.each([
    ['4k4/9/9/9/9/9/9/9/9/4K4 w', true],
    ['4k4/9/9/9/9/9/9/9/9/4K4 R - - 0 1', true],
    ['4k4/9/9/9/9/9/9/9/9/4K4 x', false],
    ['4k4/9/9/9/9/9/9/9/9/4K4', false],
    ['4k5/9/9/9/9/9/9/9/9/4K4 w', false],
    ['4k4/9/9/9/9/9/9/9/4K4 w', false],
    ['', false],
  ])('tests the shape of %j', (fen, isValid) => {
    // Refused are an unknown side, a missing one, a row that adds up to ten (`4k5`: 4 + 1 + 5) and
    // a text of nine rows.
    expect(ValidateFen(fen)).toBe(isValid)
  })

  it('counts attackers for the endgame tables', () => {
    // Rook, knight and cannon on each side make six attackers; the red pawn is the seventh.
    expect(mayBeTablebaseFen('3rnc3/4k4/9/9/9/9/9/9/4K4/3RNC3 w')).toBe(true)
    expect(mayBeTablebaseFen('3rnc3/4k4/9/9/9/9/9/8P/4K4/3RNC3 w')).toBe(false)
  })
})

describe('moves', () => {
  it('converts between text and points', () => {
    // Ranks count from red's side but rows from black's: `h` is file 7, and rank 2 is row 9 - 2 =
    // 7.
    expect(XiangqiUtils.uciMoveToMoveCord('h2e2')).toEqual([
      [7, 7],
      [4, 7],
    ])
    expect(
      XiangqiUtils.moveCordToUciMove([
        [0, 9],
        [8, 0],
      ]),
    ).toBe('a0i9')
    // Unreadable text gives points off the board instead of an error. `toEqual` takes NaN as equal
    // to NaN.
    expect(XiangqiUtils.uciMoveToMoveCord('')).toEqual([
      [-1, Number.NaN],
      [-1, Number.NaN],
    ])
  })

  it('plays on a copy and replaces what stands on the target', () => {
    const board = fenToBoard(START_FEN)
    const after = makeMove(board, [
      [7, 7],
      [7, 0],
    ])
    expect(after[at(7, 0)]).toBe(ChessPiece.RED_CANNON)
    expect(after[at(7, 7)]).toBe(ChessPiece.NONE)
    expect(boardToFen(board)).toBe(START_FEN)
  })

  it('changes nothing for a move with a point off the board', () => {
    const board = fenToBoard(START_FEN)
    // `j` would be a tenth file, and `a0` names no target.
    expect(makeMoveByUci(board, 'j0a5')).toEqual(board)
    expect(makeMoveByUci(board, 'a0')).toEqual(board)
  })
})

describe('engine support', () => {
  // Piece 0 clears the points; no points at all leave the start position.
  const withPieces = (piece: number, ...points: number[]) => {
    const board = fenToBoard(START_FEN)
    for (const point of points) board[point] = piece
    return board
  }
  // In index order: the first 16 fill rows 1 and 2, and the 17th is in row 3.
  const emptyPoints = [...fenToBoard(START_FEN).entries()]
    .filter(([, piece]) => piece === 0)
    .map(([index]) => index)

  // Red's pawns start on row 6 and go up, so row 7 is out of reach. No pawn can change files
  // before the river, which rules out (1, 3). As for the count, 32 + 16 = 48 pieces pass and 49
  // don't.
  it.each([
    ['the start position', withPieces(0), null],
    [
      'a pawn behind its rank',
      withPieces(ChessPiece.RED_PAWN, at(2, 7)),
      { code: 'pieceOffSquare', side: 'w', piece: '兵' },
    ],
    [
      'a pawn that changed files at home',
      withPieces(ChessPiece.BLACK_PAWN, at(1, 3)),
      { code: 'pieceOffSquare', side: 'b', piece: '卒' },
    ],
    ['a pawn on its file', withPieces(ChessPiece.RED_PAWN, at(2, 5)), null],
    ['two red kings', withPieces(ChessPiece.RED_KING, at(4, 8)), { code: 'redKingCount' }],
    ['no black king', withPieces(0, at(4, 0)), { code: 'blackKingCount' }],
    ['sixteen more rooks', withPieces(ChessPiece.RED_ROOK, ...emptyPoints.slice(0, 16)), null],
    [
      'seventeen more rooks',
      withPieces(ChessPiece.RED_ROOK, ...emptyPoints.slice(0, 17)),
      { code: 'tooManyPieces' },
    ],
  ])('judges %s', (_, board, problem) => {
    expect(checkEngineSupport(board)).toEqual(problem)
  })
})

describe('board difference', () => {
  it('tells a capture as a move and a removed piece', () => {
    const before = fenToBoard(START_FEN)
    const diff = getBoardDiff(before, makeMoveByUci(before, 'h2h9'))
    expect(diff).toEqual({
      newPieces: [],
      removedPieces: [{ piece: ChessPiece.BLACK_KNIGHT, x: 7, y: 0 }],
      movedPieces: [{ piece: ChessPiece.RED_CANNON, fromX: 7, fromY: 7, toX: 7, toY: 0 }],
      diffCount: 2,
    })
  })

  it('pairs like pieces one to one', () => {
    const before = fenToBoard(START_FEN)
    const after = makeMoveByUci(makeMoveByUci(before, 'a3a4'), 'c3c4')
    // Both pawns are the same piece, so the two squares left and the two reached must be paired
    // without using one twice.
    const targets = getBoardDiff(before, after).movedPieces.map(({ toX, toY }) => [toX, toY])
    expect(targets).toEqual([
      [0, 5],
      [2, 5],
    ])
  })

  it('tells a covered piece that was turned in place', () => {
    const covered = getEmptyBoard()
    const turned = getEmptyBoard()
    // A covered piece has its plain code plus 16. It may turn out to be another kind, here a pawn,
    // and still counts as one moved piece, not as one lost and one gained.
    covered[at(4, 5)] = ChessPiece.BLACK_ROOK + 16
    turned[at(4, 5)] = ChessPiece.BLACK_PAWN
    expect(getBoardDiff(covered, turned)).toMatchObject({
      newPieces: [],
      removedPieces: [],
      movedPieces: [{ piece: ChessPiece.BLACK_PAWN, flipFrom: ChessPiece.BLACK_ROOK + 16 }],
    })
  })
})
