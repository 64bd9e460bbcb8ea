import { makeMoveByUci } from '@/core/board/moves'
import { START_FEN, boardToFen, fenToBoard, fenToTurn } from '@/core/board/position'
import { oppositeSide } from '@/core/board/pieces'
import { turnFen, turnMove } from '@/core/kestrune/position/mirror'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import { openings } from './openings'

export interface BookMove {
  move: string
  /** In hundredths of a pawn, from the view of the side to move. */
  score: number
}

interface Entry {
  fen: string
  ply: number
  /** What the position is worth to red. */
  edge: number
  next: Map<string, Entry>
}

const book = buildBook()

/** The known moves of a position, best first. The left half of the board mirrors the right one. */
export function findBookMoves(fen: string): BookMove[] {
  const entry = book.get(positionOf(fen))
  if (entry) return listMoves(entry)
  const mirrored = book.get(positionOf(turnFen(fen)))
  return mirrored
    ? listMoves(mirrored).map(({ move, score }) => ({ move: turnMove(move), score }))
    : []
}

/** Without the move counters, which say nothing about the opening. */
function positionOf(fen: string): string {
  return boardToFen(fenToBoard(fen), fenToTurn(fen))
}

function listMoves({ fen, next }: Entry): BookMove[] {
  const sign = fenToTurn(fen) === 'w' ? 1 : -1
  return [...next]
    .map(([move, { edge }]) => ({ move, score: sign * edge }))
    .toSorted((a, b) => b.score - a.score)
}

/** Joins the lines to a tree. Each side takes its best line, so values climb from the ends up. */
function buildBook(): Map<string, Entry> {
  const entries = new Map<string, Entry>()
  const enter = (fen: string, ply: number, edge: number) => {
    const entry = entries.get(fen) ?? { fen, ply, edge, next: new Map() }
    entries.set(fen, entry)
    return entry
  }
  for (const { moves, edge } of openings) {
    let entry = enter(START_FEN, 0, edge)
    for (const move of stepList2nodeList(moves.split(' ')).slice(1)) {
      const next = enter(playMove(entry.fen, move), entry.ply + 1, edge)
      entry.next.set(move, next)
      entry = next
    }
  }
  for (const entry of [...entries.values()].toSorted((a, b) => b.ply - a.ply)) {
    const [best] = listMoves(entry)
    if (best) entry.edge = fenToTurn(entry.fen) === 'w' ? best.score : -best.score
  }
  return entries
}

function playMove(fen: string, move: string): string {
  return boardToFen(makeMoveByUci(fenToBoard(fen), move), oppositeSide(fenToTurn(fen)))
}
