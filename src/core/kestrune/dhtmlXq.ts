/*
 * Writes a game tree as tagged text and reads it back. For writing, the tree is cut into numbered
 * branches whose moves and comments become tags; for reading, the tags are gathered first and the
 * branches hung together afterwards, so the order of different tags doesn't matter. Branch and
 * step numbers link the two directions and must be counted alike in both. Mirroring works on the
 * finished text.
 */
import { uciMoveToMoveCord } from '@/core/board/moves'
import { getSide } from '@/core/board/pieces'
import { boardToFen, fenToBoard, getPiece } from '@/core/board/position'
import type { BoardArray, PlainMoveNode, Side } from '@/core/types'
import { checkFen } from './checkFen'
import { branchesToTree, treeToBranches, type NamedBranch } from './dhtmlXqBranches'
import { readComment, writeComment } from './dhtmlXqComment'
import {
  boardToSlots,
  digitsToMoves,
  mirrorFileDigits,
  moveToDigits,
  slotsToBoard,
} from './dhtmlXqSquares'
import { dhtmlXqNames } from './dhtmlXqFields'
import { readInfo, readTags, writeTag } from './dhtmlXqTags'
import { showText, type KestruneInfo } from './info'
import { turnFen } from './mirror'
import { defaultFen } from './positionText'

const FORM = 'DhtmlXQ'

/** Writes a whole tree. The application keeps every game in this form. */
export function nodeToData_DhtmlXQ(
  top: PlainMoveNode,
  info: KestruneInfo = {},
  mirrored = false,
): string {
  // An empty position counts as a missing one. The fen and binit tags both come from this value,
  // so they agree.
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
    // Steps count from the start position, not from the branch's first move. Branch 2, which
    // leaves the main line at step 3, is named move_0_3_2, and its first comment comment2_3.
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
      // Main line comments carry no branch number, so comment3 is stored as 0_3 to match the keys
      // that branchesToTree looks up, while comment2_3 keeps its place as 2_3.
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

  // A written position wins over the squares. The guess has to wait for the loop's end, since the
  // main line may stand behind binit.
  const start = fen || guessStart(slots, mainLine)
  return startOnly ? start : branchesToTree(start, mainLine, variations, comments)
}

export function dataToInfo_DhtmlXQ(data: string): KestruneInfo {
  // What looks like information inside a comment ends with that comment's closing tag.
  const pieces = data.split(`[${FORM}_`)
  // Closing tags begin with [/ and don't split the text, so each piece keeps its own. Joining with
  // the same separator restores the opening tags.
  const outside = pieces.filter(
    (piece) => !/^(?:comment|move)|\[\/DhtmlXQ_(?:comment|move)/.test(piece),
  )
  return readInfo(readTags(outside.join(`[${FORM}_`), FORM), dhtmlXqName)
}

function dhtmlXqName(key: string): string {
  // A key without an entry serves as its own tag name.
  return dhtmlXqNames[key] ?? key
}

/** Mirrors the files of a written text, line by line. */
export function turn_DhtmlXQ(data: string): string {
  // Relies on one tag to a line, as the writer puts them, because only a line's first tag is
  // looked at.
  return data.split('\n').map(mirrorLine).join('\n')
}

function mirrorLine(line: string): string {
  const [tag] = readTags(line, FORM)
  if (tag?.name === 'fen') return writeTag(FORM, 'fen', turnFen(tag.value))
  // The position, the piece squares and the moves must turn together; other lines, comments among
  // them, pass unchanged.
  if (tag && /^(?:binit|movelist|move_.*)$/.test(tag.name)) {
    return writeTag(FORM, tag.name, mirrorFileDigits(tag.value))
  }
  return line
}

/** A text without a position tells the board by its pieces' squares, and the side by its first move. */
function guessStart(slots: string, mainLine: string[]): string {
  const board = slots ? slotsToBoard(slots) : fenToBoard(defaultFen)
  // The piece on the first move's starting square shows who is to move. Without moves, the rule
  // check decides.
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
  // Black needs strictly fewer faults, so a tie, such as none on either side, gives white.
  return faults('b') < faults('w') ? 'b' : 'w'
}
