import { failedMove, type ConvertedMove } from './convertedMove'
import { b2i, i2b } from './geometry'
import { fileNumber, moverBoard, moverIndex, piecesOnFile, rowOf, tandemPawns } from './moverBoard'
import { fenMovePiece } from './position'
import { trustedFen } from './positionText'
import { wxfSquares } from './wxfSquares'

/** Reads a move such as "C2.5"; a middle pawn may be named with its point in front, ".P.8". */
export function WXF2Node(move: string, fen: string): ConvertedMove {
  const start = trustedFen(fen)
  const squares = wxfSquares(move, moverBoard(start))
  if (!squares) return failedMove('none')
  const node = squares.map((index) => b2i[moverIndex(start, index)]).join('')
  return { move: node, movedFen: fenMovePiece(start, node) }
}

export function Node2WXF(move: string, fen: string): ConvertedMove {
  const start = trustedFen(fen)
  const node = move.toLowerCase()
  const [from, to] = [i2b[node.slice(0, 2)], i2b[node.slice(2, 4)]]
  if (from === undefined || to === undefined) return failedMove('None')

  const board = moverBoard(start)
  const [seenFrom, seenTo] = [moverIndex(start, from), moverIndex(start, to)]
  if (board[seenFrom] === '*') return failedMove('None')
  return {
    move: namePiece(board, seenFrom) + nameStep(board, seenFrom, seenTo),
    movedFen: fenMovePiece(start, node),
  }
}

/** The same move on the board mirrored left to right. */
export function turnWXF(move: string): string {
  const [piece, place, direction, target] = move
  const namesTarget = 'NBA'.includes(piece) || direction === '.'
  return piece + mirrorFile(place) + direction + (namesTarget ? mirrorFile(target) : target)
}

function namePiece(board: readonly string[], from: number): string {
  const letter = board[from].toUpperCase()
  const file = fileNumber(from)
  const sharing = piecesOnFile(board, board[from], file)
  if (sharing.length === 1 || letter === 'B' || letter === 'A') return `${letter}${file}`
  if (letter === 'P') return letter + (pawnPlace(board, from) || file)
  // A piece in the middle has one behind it and counts as the front one.
  return letter + (sharing.at(-1) === from ? '-' : '+')
}

/** Pawns that share files are told apart by their place among all of them. */
function pawnPlace(board: readonly string[], from: number): string {
  const pawns = tandemPawns(board, board[from]).flat()
  const places = new Map([
    [2, '+-'],
    [3, '+.-'],
  ])
  return (places.get(pawns.length) ?? 'abcde').charAt(pawns.indexOf(from))
}

function nameStep(board: readonly string[], from: number, to: number): string {
  const rows = rowOf(from) - rowOf(to)
  const direction = rows > 0 ? '+' : '-'
  if ('NBA'.includes(board[from].toUpperCase())) return direction + fileNumber(to)
  return rows === 0 ? `.${fileNumber(to)}` : direction + Math.abs(rows)
}

function mirrorFile(text: string): string {
  return /[1-9]/.test(text) ? String(10 - Number(text)) : text
}
