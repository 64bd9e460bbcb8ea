/*
 * Turns a mating study, a position with its solution, into a game with title, notes and moves
 * ready to publish. presentMate leads: it has the solution replayed on a board to find the pieces
 * red gives up, then has these worded once for the task and once at each such move. The marks "!"
 * serve only the notes and are gone from the moves that come out. The count of moves is also used
 * to sort studies into chapters.
 */
import { makeMoveByUci, uciMoveToMoveCord } from '@/core/board/moves'
import { ChessPieceType, getType } from '@/core/board/pieces'
import { fenToBoard, getPiece } from '@/core/board/position'
import type { FeaturedGame } from './featuredCollection'
import { type MatingPattern, matingPatterns } from './matingPatterns'

export interface MateStudy {
  pattern: MatingPattern
  /**
   * Red must be the side to move, since even indexes in the moves are taken for red's.
   */
  fen: string
  /** The solution. Behind a move that leaves black a single answer stands "!". */
  moves: readonly string[]
}

interface PieceWords {
  worth: number
  chinese: string
  english: string
}

/**
 * Kings, advisors and elephants are left out on purpose: looking them up gives undefined, so they
 * are never a gift and count 0 when taken.
 */
const PIECES: Readonly<Record<number, PieceWords>> = {
  [ChessPieceType.ROOK]: { worth: 9, chinese: '车', english: 'rook' },
  [ChessPieceType.CANNON]: { worth: 4, chinese: '炮', english: 'cannon' },
  [ChessPieceType.KNIGHT]: { worth: 4, chinese: '马', english: 'horse' },
  [ChessPieceType.PAWN]: { worth: 1, chinese: '兵', english: 'pawn' },
}

/**
 * The index is the number of pieces. Chinese names a single piece without a count, and five is
 * enough, as red has five pawns.
 */
const CHINESE_COUNTS = ['', '', '双', '三', '四', '五']
const ENGLISH_COUNTS = ['', 'a', 'two', 'three', 'four', 'five']

export function movesToMate({ moves }: MateStudy): number {
  // Red moves first and last, so the length is odd: 5 moves give 3.
  return (moves.length + 1) / 2
}

/** `number` counts the studies of one pattern. */
export function presentMate(study: MateStudy, number: number): FeaturedGame {
  const { pattern, fen, moves } = study
  const count = movesToMate(study)
  const { name, idea } = matingPatterns[pattern]
  const [chinese, english] = name
  const given = givenPieces(study)
  const notes = moves.map((move, index) => {
    const piece = given.get(index)
    return piece ? noteOnGift(piece, move.endsWith('!')) : ''
  })
  // This replaces the last note without losing a gift, because no answer follows the mating move.
  notes[notes.length - 1] = `${chinese}：${idea[0]}\n${english}: ${idea[1]}`
  // The key rests on the position alone, so the game keeps its id when its number changes. No two
  // studies may share a position.
  return {
    title: `${chinese} ${number}，${count} 步杀 · ${english}, in ${count}`,
    key: `mate: ${fen}`,
    fen,
    notes: [task(count, [...given.values()]), ...notes],
    moves: moves.join(' ').replaceAll('!', ''),
    result: '1-0',
    cover: 'start',
  }
}

/** What red gives up on its way, by the index of the move: more than it took is taken at once. */
function givenPieces({ fen, moves }: MateStudy): Map<number, PieceWords> {
  const given = new Map<number, PieceWords>()
  let board = fenToBoard(fen)
  for (const [index, move] of moves.entries()) {
    const [from, to] = uciMoveToMoveCord(move)
    const piece = PIECES[getType(getPiece(board, from))]
    const taken = PIECES[getType(getPiece(board, to))]
    // Compares target squares: "d7d9!" answered by "e9d9" gives "d9" twice. Behind the last move
    // there is nothing to compare, which counts as not taken.
    const isTaken = moves[index + 1]?.slice(2, 4) === move.slice(2, 4)
    // A rook (9) that takes a cannon (4) and is retaken is a gift, while a cannon that takes a
    // horse is an even trade, 4 against 4.
    if (index % 2 === 0 && isTaken && piece?.worth > (taken?.worth ?? 0)) given.set(index, piece)
    board = makeMoveByUci(board, move.slice(0, 4))
  }
  return given
}

function task(count: number, given: PieceWords[]): string {
  if (given.length === 0) return `红先，${count} 步杀。\nRed to move mates in ${count}.`
  // Pieces are compared by identity, so the list must hold the very objects of the table, as
  // givenPieces provides.
  const groups = Object.values(PIECES)
    .map((piece) => ({ ...piece, count: given.filter((other) => other === piece).length }))
    .filter((group) => group.count > 0)
  const chinese = groups.map((group) => CHINESE_COUNTS[group.count] + group.chinese).join('、')
  const english = groups.map(
    (group) => `${ENGLISH_COUNTS[group.count]} ${group.english}${group.count > 1 ? 's' : ''}`,
  )
  // Only the last comma becomes "and": "a rook, two horses, a pawn" ends in "two horses and a
  // pawn". A single group stays as it is.
  const list = english.join(', ').replace(/, ([^,]*)$/, ' and $1')
  return `红先，弃${chinese}，${count} 步杀。\nRed to move gives up ${list} and mates in ${count}.`
}

function noteOnGift({ chinese, english }: PieceWords, isForced: boolean): string {
  return isForced
    ? `弃${chinese}，黑方只能吃。\nRed gives up a ${english}, and black must take it.`
    : `弃${chinese}。\nRed gives up a ${english}.`
}
