import { isMoveText, moveCordToUciMove, uciMoveToMoveCord } from '@/core/board/moves'
import { CharToPieceMap, getSide } from '@/core/board/pieces'
import {
  BOARD_FILES,
  BOARD_POINTS,
  boardField,
  boardToFen,
  fenToBoard,
  getEmptyBoard,
  getPiece,
} from '@/core/board/position'
import { checkMoveCount } from '@/core/tree/gameSize'
import { defaultChild } from '@/core/tree/treeWalk'
import type { BoardArray, PlainMoveNode, Side } from '@/core/types'
import {
  dataText,
  dhtmlXqNames,
  type KestruneInfo,
  type KestruneInfoKey,
  kestruneInfoKeys,
  showText,
} from '../info'
import { turnFen } from '../position/mirror'
import { defaultFen, SLOT_LETTERS } from '../position/position'
import { checkFen } from '../rules/checkFen'
import { stripTags } from '../values'

const FORM = 'DhtmlXQ'

/** Writes a whole tree. The application keeps every game in this form. */
export function nodeToData_DhtmlXQ(
  top: PlainMoveNode,
  info: KestruneInfo = {},
  mirrored = false,
): string {
  const fen = top.fen || defaultFen
  const moves: string[] = []
  const comments: string[] = []
  const addComment = (name: string, comment: string) => {
    if (comment) comments.push(writeTag(FORM, `comment${name}`, writeComment(comment)))
  }

  addComment('0', top.comment)
  for (const [branch, { parent, step, nodes }] of treeToBranches(top).entries()) {
    const name = branch === 0 ? 'movelist' : `move_${parent}_${step}_${branch}`
    const digits = nodes.map((node) => moveToDigits(node.move ?? '')).join('')
    moves.push(writeTag(FORM, name, digits))
    const prefix = branch === 0 ? '' : `${branch}_`
    for (const [index, node] of nodes.entries()) {
      addComment(`${prefix}${step + index}`, node.comment)
    }
  }

  const data = [
    '[DhtmlXQ]',
    ...Object.entries(info).map(([key, value]) =>
      writeTag(FORM, dhtmlXqName(key), showText(value, key)),
    ),
    writeTag(FORM, 'fen', fen),
    writeTag(FORM, 'binit', boardToSlots(fen)),
    ...moves,
    ...comments,
    '[/DhtmlXQ]',
  ].join('\n')
  return mirrored ? turn_DhtmlXQ(data) : data
}

/** Reads a tree, or only its start position. Whatever is missing or unreadable is left out. */
export function dataToNode_DhtmlXQ(data: string, startOnly: true): string
export function dataToNode_DhtmlXQ(data: string, startOnly?: false): PlainMoveNode
export function dataToNode_DhtmlXQ(data: string, startOnly = false): PlainMoveNode | string {
  let fen = ''
  let slots = ''
  let mainLine: string[] = []
  const variations: NamedBranch[] = []
  const comments = new Map<string, string>()

  for (const { name, value } of readTags(data, FORM)) {
    if (name.startsWith('comment')) {
      const place = name.slice('comment'.length)
      comments.set(place.includes('_') ? place : `0_${place}`, readComment(value))
    } else if (name.startsWith('move_')) {
      const [parent, step, branch] = name.slice('move_'.length).split('_')
      variations.push({ parent, step, name: branch, moves: digitsToMoves(value) })
    } else if (name === 'movelist') {
      mainLine = digitsToMoves(value)
    } else if (name === 'binit') {
      slots = value
    } else if (name === 'fen') {
      fen = value
    }
  }

  const start = fen || guessStart(slots, mainLine)
  return startOnly ? start : branchesToTree(start, mainLine, variations, comments)
}

/** Each mark begins a game, but for those inside another one, which a comment quotes. */
export function* splitDhtmlXqGames(data: string, form = FORM): Generator<string, void> {
  const marks = [...data.matchAll(new RegExp(`\\[(/?)${form}\\]`, 'g'))]
  const ends = new Map<number, number>()
  const open: number[] = []
  for (const { 1: isClosing, index } of marks) {
    const start = isClosing ? open.pop() : undefined
    if (!isClosing) open.push(index)
    else if (start !== undefined) ends.set(start, index)
  }

  let start = 0
  let hasGame = false
  let end = 0
  for (const { 1: isClosing, index } of marks) {
    if (isClosing || index < end) continue
    if (hasGame) {
      yield data.slice(start, index)
      start = index
    }
    hasGame = true
    end = ends.get(index) ?? 0
  }
  yield data.slice(start)
}

export function dataToInfo_DhtmlXQ(data: string): KestruneInfo {
  return readInfo(readTags(data, FORM), dhtmlXqName)
}

function dhtmlXqName(key: string): string {
  return dhtmlXqNames[key] ?? key
}

/** Mirrors the files of a written text, line by line. */
export function turn_DhtmlXQ(data: string): string {
  return data.split('\n').map(mirrorLine).join('\n')
}

function mirrorLine(line: string): string {
  const [tag] = readTags(line, FORM)
  if (tag?.name === 'fen') return writeTag(FORM, 'fen', turnFen(tag.value))
  if (tag && /^(?:binit|movelist|move_.*)$/.test(tag.name)) {
    return writeTag(FORM, tag.name, mirrorFileDigits(tag.value))
  }
  return line
}

/** A text without a position tells the board by its pieces' squares, and the side by its first move. */
function guessStart(slots: string, mainLine: string[]): string {
  const board = slots ? slotsToBoard(slots) : fenToBoard(defaultFen)
  const side = mainLine.length > 0 ? moverOf(board, mainLine[0]) : likelySide(board)
  return `${boardToFen(board, side)} - - 0 1`
}

function moverOf(board: BoardArray, move: string): Side {
  const [from] = uciMoveToMoveCord(move)
  return getSide(getPiece(board, from))
}

/** The side with which the position breaks fewer rules. */
function likelySide(board: BoardArray): Side {
  const faults = (side: Side) => checkFen(boardToFen(board, side)).length
  return faults('b') < faults('w') ? 'b' : 'w'
}

/**
 * A line of moves that leaves branch `parent` at `step`, as an alternative to that branch's move
 * there. Steps count from the start position; branch 0 is the main line.
 */
interface Branch {
  parent: number
  step: number
  nodes: PlainMoveNode[]
}

/** A variation as a text names it. Its numbers stay text: they are only compared. */
interface NamedBranch {
  parent: string
  step: string
  name: string
  moves: string[]
}

/** Comments by branch and step, as in "0_3"; "0_0" is the start position's. */
type BranchComments = ReadonlyMap<string, string>

/** Cuts a tree into its lines. A branch stands behind its parent, and alternatives keep their order. */
function treeToBranches(top: PlainMoveNode): Branch[] {
  const branches: Branch[] = []
  const pending: { first: PlainMoveNode; parent: number; step: number }[] = []

  const postponeAlternatives = (node: PlainMoveNode, parent: number, step: number) => {
    const main = defaultChild(node)
    for (const first of node.next.toReversed()) {
      if (first !== main) pending.push({ first, parent, step })
    }
  }

  postponeAlternatives(top, 0, 1)
  const main = defaultChild(top)
  if (main) pending.push({ first: main, parent: 0, step: 1 })

  for (let start = pending.pop(); start; start = pending.pop()) {
    const nodes: PlainMoveNode[] = []
    for (let node: PlainMoveNode | undefined = start.first; node; node = defaultChild(node)) {
      nodes.push(node)
      postponeAlternatives(node, branches.length, start.step + nodes.length)
    }
    branches.push({ parent: start.parent, step: start.step, nodes })
  }
  return branches
}

/**
 * Hangs the lines back together. A variation may stand in front of its parent; one whose parent
 * never comes is left out.
 */
function branchesToTree(
  fen: string,
  mainLine: string[],
  variations: NamedBranch[],
  comments: BranchComments,
): PlainMoveNode {
  const top: PlainMoveNode = { fen, comment: comments.get('0_0') ?? '', next: [], defaultIndex: 0 }
  const queue = [...variations]
  const waiting = new Map<string, NamedBranch[]>()
  /** The node from which a branch plays its move of a step. */
  const origins = new Map<string, PlainMoveNode>()
  let count = 0

  const registerOrigin = (key: string, node: PlainMoveNode) => {
    origins.set(key, node)
    for (const variation of waiting.get(key) ?? []) queue.push(variation)
    waiting.delete(key)
  }

  const hang = (origin: PlainMoveNode, branch: string, firstStep: number, moves: string[]) => {
    let node = origin
    let step = firstStep
    registerOrigin(`${branch}_${step}`, node)
    count += moves.length
    checkMoveCount(count)
    for (const move of moves) {
      const comment = comments.get(`${branch}_${step}`) ?? ''
      const child: PlainMoveNode = { move, comment, next: [], defaultIndex: 0 }
      node.next.push(child)
      node = child
      step += 1
      registerOrigin(`${branch}_${step}`, node)
    }
  }

  hang(top, '0', 1, mainLine)
  // Grows while it is walked: a parent sets its waiting variations free.
  for (const variation of queue) {
    const key = `${variation.parent}_${variation.step}`
    const origin = origins.get(key)
    if (origin) {
      hang(origin, variation.name, Number(variation.step), variation.moves)
      continue
    }
    const others = waiting.get(key)
    if (others) others.push(variation)
    else waiting.set(key, [variation])
  }
  return top
}

/**
 * DhtmlXQ writes a square as two digits: the file from red's left and the row from black's back
 * rank. No file has the number 9, so "99" is no square.
 */
const OFF_BOARD = '99'

/** A move that can't be written in digits becomes one that ends its line when it is read. */
export function moveToDigits(move: string): string {
  return isMoveText(move) ? uciMoveToMoveCord(move).flat().join('') : OFF_BOARD + OFF_BOARD
}

/** Lines that are too long for a mail or a page get broken inside their digits. */
function joinDigits(text: string): string {
  return text.replace(/\s+/g, '')
}

/** Counts the rows from the other back rank. */
export function flipRowDigits(text: string): string {
  return joinDigits(text).replace(/[0-9]/g, (digit, at: number) =>
    at % 2 === 1 ? String(9 - Number(digit)) : digit,
  )
}

/** Odd digits in front are dropped, and a line ends before a move that leaves the board. */
export function digitsToMoves(text: string): string[] {
  const digits = joinDigits(text)
  const moves: string[] = []
  for (let at = digits.length % 4; at < digits.length; at += 4) {
    if (!/^(?:[0-8][0-9]){2}$/.test(digits.slice(at, at + 4))) break
    const [fromX, fromY, toX, toY] = Array.from(digits.slice(at, at + 4), Number)
    moves.push(
      moveCordToUciMove([
        [fromX, fromY],
        [toX, toY],
      ]),
    )
  }
  return moves
}

/** Mirrors the files in a row of squares; the 9 of a missing piece stays. */
export function mirrorFileDigits(digits: string): string {
  return digits.replace(/[0-8]/g, (digit, at: number) =>
    at % 2 === 0 ? String(8 - Number(digit)) : digit,
  )
}

/** The start board as the squares of its 32 pieces. A piece beyond the usual set has no place there. */
function boardToSlots(fen: string): string {
  const slots = Array.from(SLOT_LETTERS, () => OFF_BOARD)
  let square = 0
  for (const char of boardField(fen)) {
    if (char === '/') continue
    if (char >= '0' && char <= '9') {
      square += Number(char)
      continue
    }
    const slot = freeSlot(slots, char)
    if (slot >= 0 && square < BOARD_POINTS) {
      slots[slot] = `${square % BOARD_FILES}${Math.floor(square / BOARD_FILES)}`
    }
    square += 1
  }
  return slots.join('')
}

/** The piece's first free slot; among more of its kind than there are slots, the last one moves on. */
function freeSlot(slots: string[], letter: string): number {
  const free = slots.findIndex(
    (square, slot) => square === OFF_BOARD && SLOT_LETTERS[slot] === letter,
  )
  if (free >= 0 || letter.toLowerCase() === 'p') return free
  return SLOT_LETTERS.lastIndexOf(letter)
}

function slotsToBoard(text: string): BoardArray {
  const slots = joinDigits(text)
  const board = getEmptyBoard()
  for (const [slot, letter] of Array.from(SLOT_LETTERS).entries()) {
    const square = slots.slice(slot * 2, slot * 2 + 2)
    if (/^[0-8][0-9]$/.test(square)) {
      board[Number(square[0]) + BOARD_FILES * Number(square[1])] = CharToPieceMap[letter]
    }
  }
  return board
}

export interface Tag {
  name: string
  value: string
}

export function writeTag(form: string, name: string | number, value: string): string {
  return `[${form}_${name}]${value}[/${form}_${name}]`
}

/**
 * Files come with any line ends or none, so lines mean nothing. A tag runs to its own closing one, since a
 * comment may quote a whole record. Without that it ends at the next tag.
 */
export function readTags(text: string, form: string, closingForm = form): Tag[] {
  const marks = [
    ...text.matchAll(new RegExp(`\\[(?:${form}|(/)${closingForm})_([^[\\]]{0,64})(\\]?)`, 'g')),
  ]
  const partners = new Map<number, number>()
  const open = new Map<string, number[]>()
  for (const [place, { 1: isClosing, 2: name }] of marks.entries()) {
    const places = open.get(name) ?? []
    open.set(name, places)
    if (!isClosing) {
      places.push(place)
      continue
    }
    const opening = places.pop()
    if (opening !== undefined) partners.set(opening, place)
  }

  const tags: Tag[] = []
  for (let place = 0; place < marks.length; place++) {
    const { 0: mark, 1: isClosing, 2: name, 3: bracket, index } = marks[place]
    if (isClosing || !bracket) continue
    const partner = partners.get(place)
    const end = marks.at(partner ?? place + 1)?.index
    tags.push({ name, value: text.slice(index + mark.length, end) })
    if (partner !== undefined) place = partner
  }
  return tags
}

/** A record always has a result, and of the rest what its tags hold. */
export function readInfo(tags: Tag[], nameOf: (key: KestruneInfoKey) => string): KestruneInfo {
  const info: KestruneInfo = {}
  for (const key of kestruneInfoKeys) {
    const value = tags.find(({ name }) => name === nameOf(key))?.value
    if (value) info[key] = stripTags(value)
  }
  info.result = dataText(info.result ?? '', 'result')
  return info
}

/**
 * A comment stands on one line, its line feeds as "||". What a reader would take for a tag, a line feed or
 * a hidden character hides one behind its code.
 */
export function writeComment(comment: string): string {
  return comment
    .replace(/\\(?=u[\da-f]{4})/gi, String.raw`\u005c`)
    .replace(/\[(?=\/?DhtmlXQ)/g, String.raw`\u005b`)
    .replace(/\|(?=[|\n])/g, String.raw`\u007c`)
    .replaceAll('\n', '||')
}

function readComment(text: string): string {
  return text
    .replaceAll('||', '\n')
    .replace(/\\u([0-9a-f]{4})/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16)))
}
