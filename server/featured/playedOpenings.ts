/*
 * Turns statistics of played moves into one model game for each opening. Each turn lists its
 * choices, the first of which is played on while the others appear in the note. The position is
 * carried from turn to turn, because naming a move takes the board it is played on.
 */
import { makeMoveByUci } from '@/core/board/moves'
import { getLocalMoveName } from '@/core/board/moveNames'
import { oppositeSide } from '@/core/board/pieces'
import { START_FEN, boardToFen, fenToBoard, fenToTurn } from '@/core/board/position'
import type { FeaturedGame } from './featuredCollection'
import playedMoves from './playedMoves.json'

/** Above this share a move needs no word. */
const NEARLY_ALL = 90

/**
 * What players choose, turn by turn: "h9g7:72,b9c7:28" are the moves of a turn with their shares in
 * percent. The first is played on.
 */
const OPENINGS = [
  ['中炮对屏风马 · Central cannon against screen horses', playedMoves.C00],
  ['中炮对反宫马 · Central cannon against sandwiched horses', playedMoves.B30],
  ['中炮对左炮封车 · Central cannon against the cannon that shuts in a rook', playedMoves.B00],
  ['中炮对单提马 · Central cannon against the edge horse', playedMoves.B10],
  ['中炮对左三步虎 · Central cannon against the quick left rook', playedMoves.B20],
  ['顺炮 · Same-side cannons', playedMoves.D00],
  ['列炮 · Opposite cannons', playedMoves.D50],
  ['仙人指路 · Pawn opening', playedMoves.E00],
  ['仙人指路对卒底炮 · Pawn opening against the cannon behind the pawn', playedMoves.E10],
  ['对兵局 · Pawn against pawn', playedMoves.E40],
  ['飞相局 · Elephant opening', playedMoves.A10],
  ['起马局 · Horse opening', playedMoves.A40],
  ['过宫炮 · Palace cannon', playedMoves.A60],
] as const

export const playedOpenings: readonly FeaturedGame[] = OPENINGS.map(([title, text]) => {
  const turns = text.split(' ').map((turn) => turn.split(',').map(readChoice))
  // The general remark belongs to the starting position, and exactly one note for each turn
  // follows it.
  const notes = ['每着的注解说明有多少对局这样走。\nThe notes tell how many games went this way.']
  let fen = START_FEN
  for (const choices of turns) {
    // Must come before the move is made: the alternatives are named from the position in which
    // they were choices.
    notes.push(noteOn(fen, choices))
    const board = makeMoveByUci(fenToBoard(fen), choices[0].move)
    fen = boardToFen(board, oppositeSide(fenToTurn(fen)))
  }
  const moves = turns.map(([{ move }]) => move).join(' ')
  return { title, fen: START_FEN, notes, moves, result: '', cover: 'end' }
})

interface Choice {
  move: string
  share: number
}

function readChoice(text: string): Choice {
  const [move, share] = text.split(':')
  return { move, share: Number(share) }
}

function noteOn(fen: string, [played, ...others]: Choice[]): string {
  // An empty text still takes its place in the list, so that later notes stay with their moves. A
  // share of 90 is still explained, 91 is not.
  if (played.share > NEARLY_ALL || others.length === 0) return ''
  // From "h9g7:72,b9c7:28" the note says 72% for the move played and lists b9c7, by its local
  // name, with 28%.
  const list = (language: string, separator: string) =>
    others
      .map(({ move, share }) => `${getLocalMoveName(fen, move, language)} ${share}%`)
      .join(separator)
  return `${played.share}% 的对局走此着；其他：${list('zh-CN', '、')}。\nPlayed in ${played.share}% of the games; others: ${list('en-US', ', ')}.`
}
