/*
 * Judges whether a position could occur in a game and words its faults for the player. An
 * unreadable text ends the examination at once. Otherwise the board is searched for misplaced
 * pieces, doubled pawns and wrong numbers, and only then is the whole text, with its side to move,
 * tested for impossible checks.
 */
import { mayStandOn } from '@/core/board/engineSupport'
import { CharToPieceMap } from '@/core/board/pieces'
import { fenChangePlayer, fenIsB, fenToArray, isPositionText } from '../position/position'
import { checkThreat } from './rules'

/** Every piece's name and how many of it a side may have, in the order in which excess is reported. */
const pieces = [
  { letter: 'R', figure: '车', most: 2 },
  { letter: 'r', figure: '车', most: 2 },
  { letter: 'N', figure: '马', most: 2 },
  { letter: 'n', figure: '马', most: 2 },
  { letter: 'B', figure: '相', most: 2 },
  { letter: 'b', figure: '象', most: 2 },
  { letter: 'A', figure: '仕', most: 2 },
  { letter: 'a', figure: '士', most: 2 },
  { letter: 'C', figure: '炮', most: 2 },
  { letter: 'c', figure: '炮', most: 2 },
  { letter: 'P', figure: '兵', most: 5 },
  { letter: 'p', figure: '卒', most: 5 },
  { letter: 'K', figure: '帅', most: 1 },
  { letter: 'k', figure: '将', most: 1 },
]

const facingKings = '帅将面对面了'

/** What is wrong with a position, in words for the player; nothing when it could stand in a game. */
export function checkFen(fen: string): string[] {
  // This has to come first: fenChangePlayer puts the start position in place of an unreadable
  // text, so the wrong position would be judged.
  if (!isPositionText(fen)) return ['Fen 串不合法']

  const board = fenToArray(fen)
  const misplaced = findMisplaced(board)
  // Facing kings count as attacking each other in checkThreat, so the same fault would be reported
  // again as a double check.
  return [
    ...misplaced,
    ...findDoubledPawns(board),
    ...findWrongCounts(board),
    ...(misplaced.includes(facingKings) ? [] : findWrongChecks(fen)),
  ]
}

function findMisplaced(board: readonly string[]): string[] {
  // A set, so two misplaced pawns of one side give one message.
  const faults = new Set<string>()
  for (const [index, letter] of board.entries()) {
    if (letter === '*') continue
    if (!mayStandOn(CharToPieceMap[letter], index % 9, Math.floor(index / 9))) {
      const figure = pieces.find((piece) => piece.letter === letter)?.figure
      faults.add(`${sideName(letter)}${figure}的位置不符合规则`)
    }
    if (letter === 'K' && facesBlackKing(board, index)) faults.add(facingKings)
  }
  return [...faults]
}

function facesBlackKing(board: readonly string[], redKing: number): boolean {
  // Goes up the file, from 85 to 76, 67 and so on; above the top rank the lookup gives undefined,
  // which ends the loop.
  let index = redKing - 9
  while (board[index] === '*') index -= 9
  return board[index] === 'k'
}

/** Two pawns that share a file on their own bank: neither can have come there. */
function findDoubledPawns(board: readonly string[]): string[] {
  // A pawn can't change files before it crosses the river, so only the five starting files matter.
  const files = [0, 2, 4, 6, 8]
  const isDoubled = (letter: string, row: number) => (file: number) =>
    board[9 * row + file] === letter && board[9 * row + file + 9] === letter
  return [
    ...files
      .filter(isDoubled('P', 5))
      .map((file) => `红方${'九八七六五四三二一'.charAt(file)}路出现未过河的重叠兵`),
    ...files
      .filter(isDoubled('p', 3))
      .map((file) => `黑方${'１２３４５６７８９'.charAt(file)}路出现未过河的重叠卒`),
  ]
}

function findWrongCounts(board: readonly string[]): string[] {
  const count = (letter: string) => board.filter((piece) => piece === letter).length
  const faults = pieces
    .map((piece) => ({ ...piece, count: count(piece.letter) }))
    .filter(({ count: found, most }) => found > most)
    .map(
      ({ letter, figure, count: found, most }) =>
        `${sideName(letter)}出现了${found}个${figure}，多了${found - most}个`,
    )
  if (count('K') === 0) faults.push('红方必须有一个帅')
  if (count('k') === 0) faults.push('黑方必须有一个将')
  return faults
}

function findWrongChecks(fen: string): string[] {
  // checkThreat looks at the side to move, so swapping the sides asks whether the player who has
  // just moved is still in check.
  if (!checkThreat(fenChangePlayer(fen))) return []
  if (checkThreat(fen)) return ['红黑双方同时被将军']
  return fenIsB(fen)
    ? ['轮到黑方走棋，但此时红方正在被将军']
    : ['轮到红方走棋，但此时黑方正在被将军']
}

function sideName(letter: string): string {
  return letter < 'a' ? '红方' : '黑方'
}
