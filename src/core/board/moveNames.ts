import type { Point } from '@/core/types'
import { makeMoveByUci, uciMoveToMoveCord } from './moves'
import { CharToPieceMap, getSide, PieceToCharMap } from './pieces'
import { BOARD_FILES, BOARD_ROWS, boardField, boardToFen, fenToBoard, readBoard } from './position'

/** Chinese piece names by the letter of the position text. */
export const FigureNames: Readonly<Record<string, string>> = {
  K: '帅',
  A: '仕',
  B: '相',
  R: '车',
  N: '马',
  C: '炮',
  P: '兵',
  k: '将',
  a: '士',
  b: '象',
  r: '车',
  n: '马',
  c: '炮',
  p: '卒',
}

const RED_NUMBERS = '一二三四五六七八九'
const BLACK_NUMBERS = '１２３４５６７８９'

/** The words of one side: red plays towards row 0 and counts files from the right of the board. */
interface SideWords {
  numbers: string
  towardsRow0: string
  towardsRow9: string
  nearestRow0: string
  nearestRow9: string
  fileNumber: (x: number) => number
}

const RED_WORDS: SideWords = {
  numbers: RED_NUMBERS,
  towardsRow0: '进',
  towardsRow9: '退',
  nearestRow0: '前',
  nearestRow9: '后',
  fileNumber: (x) => 9 - x,
}

const BLACK_WORDS: SideWords = {
  numbers: BLACK_NUMBERS,
  towardsRow0: '退',
  towardsRow9: '进',
  nearestRow0: '后',
  nearestRow9: '前',
  fileNumber: (x) => x + 1,
}

/** Side letter, piece letter and a serial number; 0 for an empty point. */
type PieceCell = string | 0

/** The pieces of a position as a grid indexed [x][y], in which every piece can be told from its likes. */
export function fenToPieceGrid(fen: string): PieceCell[][] {
  const ranks = boardField(fen).split('/').length
  if (ranks !== BOARD_ROWS) throw new Error(`Position has ${ranks} ranks: ${fen}`)
  const grid = Array.from({ length: BOARD_FILES }, () =>
    Array.from({ length: BOARD_ROWS }, (): PieceCell => 0),
  )
  let serial = 0
  readBoard(fen, CharToPieceMap, (piece, x, y) => {
    if (x >= BOARD_FILES) throw new Error(`Rank ${y + 1} is too long: ${fen}`)
    grid[x][y] = `${getSide(piece)}${PieceToCharMap[piece]}${serial}`
    serial += 1
  })
  return grid
}

function areLikePieces(a: PieceCell, b: PieceCell): boolean {
  return a !== 0 && b !== 0 && a.slice(0, 2) === b.slice(0, 2)
}

function countLikes(cells: PieceCell[], mover: PieceCell): number {
  return cells.filter((cell) => areLikePieces(cell, mover)).length
}

/** The first two characters: which piece moves. */
function namePiece(grid: PieceCell[][], [x, y]: Point, mover: string): string {
  const isRed = mover.startsWith('w')
  const words = isRed ? RED_WORDS : BLACK_WORDS
  const letter = mover.charAt(1)
  const name = FigureNames[letter]
  const file = words.numbers.charAt(words.fileNumber(x) - 1)

  const above = countLikes(grid[x].slice(0, y), mover)
  const below = countLikes(grid[x].slice(y + 1), mover)
  const isAlone = above + below === 0
  if (isAlone || 'ABab'.includes(letter)) return name + file

  if (above > 0 && below > 0 && above + below >= 3) {
    const placeFromFront = isRed ? above : below
    return RED_NUMBERS.charAt(placeFromFront) + name
  }
  const marker = above === 0 ? words.nearestRow0 : below === 0 ? words.nearestRow9 : '中'
  const isTandemElsewhere = grid.some(
    (cells, other) => other !== x && countLikes(cells, mover) >= 2,
  )
  return marker + (isTandemElsewhere ? file : name)
}

/** The last two characters: where the piece goes. */
function nameDirection([x1, y1]: Point, [x2, y2]: Point, words: SideWords): string {
  const toFile = words.numbers.charAt(words.fileNumber(x2) - 1)
  if (y1 === y2) return `平${toFile}`
  const direction = y2 < y1 ? words.towardsRow0 : words.towardsRow9
  return direction + (x1 === x2 ? words.numbers.charAt(Math.abs(y1 - y2) - 1) : toFile)
}

/**
 * The Chinese name of a move in the position before it. The side comes from the moving piece. Throws
 * when no piece stands on the from point.
 */
export function getChineseMoveName(
  fen: string | null | undefined,
  move: string | null | undefined,
): string {
  if (!fen || !move || move.length < 4) return move ?? ''
  const grid = fenToPieceGrid(fen)
  const [from, to] = uciMoveToMoveCord(move)
  const mover = grid[from[0]]?.[from[1]]
  if (!mover) throw new Error(`No piece to name for move ${move}: ${fen}`)
  const words = mover.startsWith('w') ? RED_WORDS : BLACK_WORDS
  return namePiece(grid, from, mover) + nameDirection(from, to, words)
}

const TERMS = Array.from('进退平前后中将帅士仕象相车马炮卒兵')

const DIGITS = Object.fromEntries(
  [...RED_NUMBERS, ...BLACK_NUMBERS].map((numeral, index) => [numeral, String((index % 9) + 1)]),
)

/** Pairs the terms above with their replacements, written in the same order between blanks. */
function translateTerms(replacements: string): Record<string, string> {
  return Object.fromEntries(replacements.split(' ').map((text, index) => [TERMS[index], text]))
}

const TRANSLATIONS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  'zh-TW': translateTerms('進 退 平 前 後 中 將 帥 士 仕 象 相 車 馬 炮 卒 兵'),
  'en-US': { ...DIGITS, ...translateTerms('+ - = + - = k K a A b B r n c p P') },
  'vi-VN': { ...DIGITS, ...translateTerms('. / - . / - Tg Tg S S T T X M P B B') },
}

/** A Chinese move name in the form of a language; red reads in capitals, black in small letters. */
export function translateMoveName(name: string, language: string): string {
  const table = TRANSLATIONS[language]
  if (!table) return name
  const translated = Array.from(name, (char) => table[char] ?? char).join('')
  const isBlack = name.length >= 4 && BLACK_NUMBERS.includes(name.charAt(3))
  return isBlack ? translated.toLowerCase() : translated.toUpperCase()
}

/** A move's name in a language; its own text where there is no piece to make it. */
export function getLocalMoveName(fen: string, move: string, language: string): string {
  try {
    return translateMoveName(getChineseMoveName(fen, move), language)
  } catch {
    return move
  }
}

/** The translated names of moves played one after another from a position. */
export function getSerialLocalMoveNameList(
  fen: string,
  moves: readonly string[],
  language: string,
): string[] {
  let board = fenToBoard(fen)
  return moves.map((move) => {
    const name = translateMoveName(getChineseMoveName(boardToFen(board), move), language)
    board = makeMoveByUci(board, move)
    return name
  })
}
