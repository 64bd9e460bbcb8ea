/**
 * Reads positions. Whatever the text holds, the answer is either a sound board or a refusal that
 * names its reason; a refused position leaves the engine without one.
 */
import {
  ADVISOR,
  BISHOP,
  BLACK,
  CANNON,
  KING,
  KNIGHT,
  NO_SQUARE,
  PAWN,
  RED,
  ROOK,
  columnOf,
  clearBoard,
  colour,
  forgetOldSteps,
  inCheck,
  kind,
  kingOf,
  playMove,
  putPiece,
  rowOf,
  startWith,
} from './board'
import { isPossible } from './moves'
import {
  beginLine,
  endLine,
  keepWord,
  nextWord,
  wordCharacter,
  wordIs,
  wordLength,
  wordNumber,
  write,
  writeWord,
} from './text'

const MOST_PIECES: i32 = 32
const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'

let hasPosition: bool = false

export function isPositionSet(): bool {
  return hasPosition
}

function pieceOf(letter: i32): i32 {
  const owner = letter >= 97 ? 8 : 0
  switch (letter | 32) {
    case 107: // k
      return owner + KING
    case 97: // a
      return owner + ADVISOR
    case 98: // b
    case 101: // e
      return owner + BISHOP
    case 112: // p
      return owner + PAWN
    case 110: // n
    case 104: // h
      return owner + KNIGHT
    case 99: // c
      return owner + CANNON
    case 114: // r
      return owner + ROOK
    default:
      return 0
  }
}

function pieceName(piece: i32): string {
  switch (kind(piece)) {
    case KING:
      return 'king'
    case ADVISOR:
      return 'advisor'
    case BISHOP:
      return 'bishop'
    case PAWN:
      return 'pawn'
    case KNIGHT:
      return 'knight'
    case CANNON:
      return 'cannon'
    default:
      return 'rook'
  }
}

function beginRefusal(code: string): void {
  beginLine()
  write('info string ERROR command=position code=')
  write(code)
}

function refuse(code: string, message: string): bool {
  beginRefusal(code)
  write(' message=')
  write(message)
  endLine()
  return false
}

function refuseOffSquare(piece: i32): bool {
  const red = colour(piece) == RED
  beginRefusal('piece_off_square')
  write(red ? ' side=red piece=' : ' side=black piece=')
  write(pieceName(piece))
  write(' message=Unsupported position. ')
  write(red ? 'WHITE ' : 'BLACK ')
  write(pieceName(piece))
  write('(s) on invalid positions.')
  endLine()
  return false
}

/** Whether a piece of this kind may ever stand there, apart from how it got there. */
function canStandOn(piece: i32, square: i32): bool {
  const column = columnOf(square)
  // Seen from the owner's side: row 0 is the own back rank.
  const row = colour(piece) == RED ? 9 - rowOf(square) : rowOf(square)
  const inside = row <= 2 && column >= 3 && column <= 5
  switch (kind(piece)) {
    case KING:
      return inside
    case ADVISOR:
      return inside && ((row + column) & 1) == 1
    case BISHOP:
      return row <= 4 && (row & 1) == 0 && (row + column) % 4 == 2
    case PAWN:
      return row >= 5 || (row >= 3 && (column & 1) == 0)
    default:
      return true
  }
}

function readBoard(): bool {
  let square = 0
  let column = 0
  let pieces = 0
  const length = wordLength()
  for (let i = 0; i < length; i++) {
    const character = wordCharacter(i)
    if (character == 47) {
      if (column != 9) return refuse('invalid_fen', 'Invalid FEN. A row must hold 9 points.')
      column = 0
      continue
    }
    if (character >= 48 && character <= 57) {
      column += character - 48
      square += character - 48
    } else {
      const piece = pieceOf(character)
      if (piece == 0) return refuse('invalid_fen', 'Invalid FEN. Unknown piece letter.')
      if (column > 8 || square >= NO_SQUARE) {
        return refuse('invalid_fen', 'Invalid FEN. A row must hold 9 points.')
      }
      if (++pieces > MOST_PIECES) {
        return refuse('too_many_pieces', 'Invalid FEN. More than 32 pieces.')
      }
      if (!canStandOn(piece, square)) return refuseOffSquare(piece)
      if (kind(piece) == KING && kingOf(colour(piece)) != NO_SQUARE) return refuseKings()
      putPiece(square, piece)
      column++
      square++
    }
    if (column > 9) return refuse('invalid_fen', 'Invalid FEN. A row must hold 9 points.')
  }
  if (square != NO_SQUARE || column != 9) {
    return refuse('invalid_fen', 'Invalid FEN. The board must hold 10 rows.')
  }
  if (kingOf(RED) == NO_SQUARE || kingOf(BLACK) == NO_SQUARE) return refuseKings()
  return true
}

function refuseKings(): bool {
  return refuse('king_count', 'Unsupported position. Incorrect number of kings.')
}

function readSide(): i32 {
  if (!nextWord()) return RED
  if (wordIs('moves')) {
    keepWord()
    return RED
  }
  if (wordIs('w') || wordIs('r')) return RED
  if (wordIs('b')) return BLACK
  refuse('invalid_fen', 'Invalid FEN. The side to move must be w or b.')
  return -1
}

/** Reads the fields behind the side, all of them optional, and answers the quiet half-moves. */
function readCounters(): i32 {
  let quiet = 0
  for (let field = 2; nextWord(); field++) {
    if (wordIs('moves')) {
      keepWord()
      break
    }
    if (field == 4) quiet = <i32>min<i64>(max<i64>(wordNumber(0), 0), 119)
  }
  return quiet
}

function setUp(): bool {
  clearBoard()
  if (!readBoard()) return false
  const mover = readSide()
  if (mover < 0) return false
  const quiet = readCounters()
  if (inCheck(mover ^ 1)) {
    beginRefusal('king_capturable')
    write(mover == RED ? ' side=black' : ' side=red')
    write(' message=Unsupported position. King can be captured.')
    endLine()
    return false
  }
  startWith(mover, quiet)
  return true
}

/** The word as a move, or 0 when it isn't one. */
export function wordMove(): i32 {
  if (wordLength() != 4) return 0
  const from = squareIn(0)
  const to = squareIn(2)
  return from < 0 || to < 0 ? 0 : (from << 7) | to
}

function squareIn(index: i32): i32 {
  const column = (wordCharacter(index) | 32) - 97
  const rank = wordCharacter(index + 1) - 48
  return column < 0 || column > 8 || rank < 0 || rank > 9 ? -1 : (9 - rank) * 9 + column
}

function playGame(): bool {
  if (!nextWord() || !wordIs('moves')) return true
  while (nextWord()) {
    const move = wordMove()
    if (move == 0 || !isPossible(move) || !playMove(move)) {
      beginRefusal('illegal_move')
      write(' move=')
      writeWord()
      write(' message=Illegal move: ')
      writeWord()
      endLine()
      return false
    }
    forgetOldSteps()
  }
  return true
}

/** Runs "position fen F [moves ...]" or "position startpos [moves ...]". */
export function readPosition(): void {
  hasPosition = false
  if (!nextWord()) {
    refuse('invalid_fen', 'Invalid FEN. No position given.')
    return
  }
  const named = wordIs('startpos')
  if (wordIs('fen') && !nextWord()) {
    refuse('invalid_fen', 'Invalid FEN. No position given.')
    return
  }
  hasPosition = (named ? setUpStart() : setUp()) && playGame()
}

/** Sets up the start of the game, which is also where the engine begins. */
export function setUpStart(): bool {
  clearBoard()
  let square = 0
  for (let i = 0; i < START.length; i++) {
    const character = START.charCodeAt(i)
    if (character == 47) continue
    if (character <= 57) square += character - 48
    else putPiece(square++, pieceOf(character))
  }
  startWith(RED, 0)
  hasPosition = true
  return true
}
