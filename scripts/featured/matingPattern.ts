import { makeMoveByUci } from '@/core/board/moves'
import { ChessPiece } from '@/core/board/pieces'
import { BOARD_FILES, fastCopyBoard, fenToBoard } from '@/core/board/position'
import { listReach } from '@/core/game/reach'
import { isCheckmated } from '@/core/game/rules'
import type { BoardArray } from '@/core/types'
import type { MatingPattern } from '../../server/featured/matingPatterns'

const {
  RED_KING,
  RED_ROOK,
  RED_KNIGHT,
  RED_CANNON,
  RED_PAWN,
  BLACK_KING,
  BLACK_ADVISOR,
  RED_ADVISOR,
  RED_BISHOP,
} = ChessPiece

const MIDDLE_FILE = 4
const HEART = BOARD_FILES + MIDDLE_FILE

/** The kinds of red pieces, from the one that says least of a pattern. */
const WEIGHTS: readonly number[] = [
  RED_ADVISOR,
  RED_BISHOP,
  RED_KING,
  RED_PAWN,
  RED_ROOK,
  RED_CANNON,
  RED_KNIGHT,
]

/** A mate as the patterns see it. Points are board indices; row 0 is black's back rank. */
interface Mate {
  board: BoardArray
  king: number
  /** The red pieces that attack the king. */
  checkers: number[]
  /** Red pieces that mate without the others, and of which none can be missed. */
  needed: number[]
  /** All positions of the line, the mate being the last. */
  line: BoardArray[]
  moves: string[]
}

const rowOf = (point: number) => Math.floor(point / BOARD_FILES)
const fileOf = (point: number) => point % BOARD_FILES

/** The first that fits names the mate, so narrow patterns stand before wide ones. */
const TESTS: readonly (readonly [MatingPattern, (mate: Mate) => boolean])[] = [
  ['doubleCannon', (mate) => screenOf(mate) === RED_CANNON],
  ['cannonBehindHorse', (mate) => screenOf(mate) === RED_KNIGHT && isScreenTwoSteps(mate)],
  ['smotheredByCannon', (mate) => isOnlyChecker(mate, RED_CANNON) && isSmothered(mate)],
  ['smotheredByHorse', (mate) => isOnlyChecker(mate, RED_KNIGHT) && isSmothered(mate)],
  ['heartBlade', isHeartBlade],
  ['ironBolt', isIronBolt],
  ['doubleCheck', ({ checkers }) => checkers.length > 1],
  ['pawnEscort', isPawnEscort],
  ['seabed', isSeabed],
  ['troughHorse', (mate) => hasHorseOn(mate, 1, [2, 6])],
  ['fishingHorse', (mate) => hasHorseOn(mate, 2, [2, 6])],
  ['elbowHorse', (mate) => hasHorseOn(mate, 2, [3, 5])],
  ['twoHorses', (mate) => needs(mate, RED_KNIGHT).length > 1],
  ['twoRooks', (mate) => needs(mate, RED_ROOK).length > 1],
  ['rookAndHorse', (mate) => worksWith(mate, RED_ROOK, RED_KNIGHT)],
  ['rookAndCannon', (mate) => worksWith(mate, RED_ROOK, RED_CANNON)],
  ['horseAndCannon', (mate) => worksWith(mate, RED_KNIGHT, RED_CANNON)],
  ['bareKing', (mate) => needs(mate, RED_KING).length > 0],
  ['pawn', (mate) => needs(mate, RED_PAWN).length > 0],
  ['rook', (mate) => isOnlyChecker(mate, RED_ROOK)],
  ['horse', (mate) => isOnlyChecker(mate, RED_KNIGHT)],
  ['cannon', (mate) => isOnlyChecker(mate, RED_CANNON)],
]

/** Names the pattern in which a line of moves ends with black mated; nothing where none fits. */
export function matingPatternOf(fen: string, moves: string[]): MatingPattern | undefined {
  const line = [fenToBoard(fen)]
  for (const move of moves) line.push(makeMoveByUci(line[line.length - 1], move))
  const board = line[line.length - 1]
  const king = board.indexOf(BLACK_KING)
  const reds = [...board.keys()].filter((point) => isRed(board[point]))
  const mate: Mate = {
    board,
    king,
    line,
    moves,
    checkers: reds.filter((point) => listReach(board, 'w', point).includes(king)),
    needed: findNet(board, reds),
  }
  return TESTS.find(([, fits]) => fits(mate))?.[0]
}

/** Where two pieces guard the same point, the one that says more of the pattern stays. */
function findNet(board: BoardArray, reds: number[]): number[] {
  const byWeight = reds.toSorted((a, b) => WEIGHTS.indexOf(board[a]) - WEIGHTS.indexOf(board[b]))
  const missed: number[] = []
  for (const point of byWeight) {
    if (isCheckmated(without(board, [...missed, point]), 'b')) missed.push(point)
  }
  return reds.filter((point) => !missed.includes(point))
}

function isRed(piece: number): boolean {
  return piece > 0 && piece < BLACK_KING
}

function without(board: BoardArray, points: number[]): BoardArray {
  const rest = fastCopyBoard(board)
  for (const point of points) rest[point] = 0
  return rest
}

function needs({ board, needed }: Mate, piece: number): number[] {
  return needed.filter((point) => board[point] === piece)
}

/** One of the two gives the check. */
function worksWith(mate: Mate, one: number, other: number): boolean {
  const checks = mate.checkers.some((point) => [one, other].includes(mate.board[point]))
  return checks && needs(mate, one).length > 0 && needs(mate, other).length > 0
}

function isOnlyChecker({ board, checkers }: Mate, piece: number): boolean {
  return checkers.length === 1 && board[checkers[0]] === piece
}

/** The points between two others of one line, from the first on. */
function between(from: number, to: number): number[] {
  const isSameRow = rowOf(from) === rowOf(to)
  const step = (isSameRow ? 1 : BOARD_FILES) * Math.sign(to - from)
  const count = Math.abs(to - from) / Math.abs(step) - 1
  return Array.from({ length: count }, (_, index) => from + step * (index + 1))
}

/** Over which piece the only checking cannon shoots. */
function screenOf(mate: Mate): number {
  if (!isOnlyChecker(mate, RED_CANNON)) return 0
  const points = between(mate.king, mate.checkers[0])
  return points.map((point) => mate.board[point]).find((piece) => piece !== 0) ?? 0
}

function isScreenTwoSteps({ board, king, checkers }: Mate): boolean {
  return between(king, checkers[0]).findIndex((point) => board[point] !== 0) === 1
}

/** The checking piece alone would mate, since black's own pieces stand around their king. */
function isSmothered({ board, checkers }: Mate): boolean {
  const others = [...board.keys()].filter(
    (point) => isRed(board[point]) && board[point] !== RED_KING && !checkers.includes(point),
  )
  return isCheckmated(without(board, others), 'b')
}

/** A rook takes the advisor in the heart of the palace and is taken there; the next move mates. */
function isHeartBlade({ line }: Mate): boolean {
  const [before, taken, retaken] = line.slice(-4).map((board) => board[HEART])
  return line.length > 3 && before === BLACK_ADVISOR && taken === RED_ROOK && retaken !== RED_ROOK
}

/** A cannon holds the middle file while a rook or pawn mates beside the king. */
function isIronBolt(mate: Mate): boolean {
  const { board, king, checkers } = mate
  const [checker] = checkers
  return (
    fileOf(king) === MIDDLE_FILE &&
    needs(mate, RED_CANNON).some((point) => fileOf(point) === MIDDLE_FILE) &&
    (board[checker] === RED_ROOK || board[checker] === RED_PAWN) &&
    Math.abs(checker - king) === 1
  )
}

/** The same pawn checks again and again, until the king is back home. */
function isPawnEscort({ board, king, checkers, moves }: Mate): boolean {
  const [last = '', before = ''] = moves.filter((_, index) => index % 2 === 0).toReversed()
  return (
    board[checkers[0]] === RED_PAWN && rowOf(king) === 0 && last.slice(0, 2) === before.slice(2)
  )
}

/** Rook or cannon checks from under the king. */
function isSeabed({ board, king, checkers }: Mate): boolean {
  return checkers.some(
    (point) =>
      fileOf(point) === fileOf(king) &&
      point < king &&
      (board[point] === RED_ROOK || board[point] === RED_CANNON),
  )
}

function hasHorseOn(mate: Mate, row: number, files: number[]): boolean {
  return needs(mate, RED_KNIGHT).some(
    (point) => rowOf(point) === row && files.includes(fileOf(point)),
  )
}
