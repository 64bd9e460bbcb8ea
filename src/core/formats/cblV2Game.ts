/*
 * Turns the bytes of one game into its info and move tree, and writes them back. The bytes of each
 * game that was read are remembered under the game object. When writing with such a source, the
 * source is parsed again and compared part by part: texts, board and moves that are the same are
 * copied, the rest is encoded. The order of the fields in `parseHead` and `writeCblV2Game` must
 * stay the same.
 */
import { boardField } from '@/core/board/position'
import {
  arrayToFen,
  fenIsB,
  fenToArray,
  fenToSituation,
  fillSlots,
  SLOT_LETTERS,
} from '@/core/kestrune/position/position'
import { writeU32 } from '@/core/littleEndian'
import { readUnlessTooLong } from '@/core/tree/gameSize'
import { walkPreOrder } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import type { CblGame, CblGameInfo } from './cblBook'
import {
  CblV2FieldWriter,
  CblV2Reader,
  joinLines,
  splitLines,
  type StoredTexts,
} from './cblV2Fields'
import { readCblV2Moves, writeCblV2Moves } from './cblV2Moves'

/**
 * The file's code is the index plus one, so 1 is 1-0 and 4 is `*`.
 */
const results = ['1-0', '0-1', '1/2-1/2', '*']
const TYPES = 4
const DEFAULT_TYPE = 2
const LENGTH_SIZE = 4

/** A game as its bytes hold it. */
interface StoredGame {
  info: CblGameInfo
  root: PlainMoveNode
  texts: StoredTexts
  squares: Uint8Array
  /** The moves and their comments. */
  section: Uint8Array
}

const sources = new WeakMap<CblGame, Uint8Array>()

/** The bytes from which a game was read. */
export function cblV2GameBytes(game: CblGame): Uint8Array | undefined {
  return sources.get(game)
}

export function readCblV2Game(bytes: Uint8Array): CblGame {
  const stored = parseHead(bytes)
  // The head is parsed outside the guard, so a game that is too long keeps its info and gets null
  // for its node, while damage in the head still throws.
  const game = { info: stored.info, node: readUnlessTooLong(() => readTree(stored)) }
  sources.set(game, bytes)
  return game
}

/**
 * Writes a game behind its length. Whatever is the same as in the bytes from which it was read is
 * copied from there.
 */
export function writeCblV2Game(
  { info, node }: CblGame,
  source?: Uint8Array,
): Uint8Array<ArrayBuffer> {
  // A game whose tree could not be held is copied whole, so changes to its info are not written.
  if (!node && source) return withLength(source)
  if (!node?.fen) throw new Error('Missing CBL v2 game')
  // Parsing the bytes again gives a tree that edits to `game.node` cannot have touched.
  const stored = source && parseGame(source)
  const type = info.type ?? DEFAULT_TYPE
  // The first ply of the FEN's move number: move 2 gives 3. Whose turn it is has a byte of its own
  // further down.
  const start = info.start ?? fenToSituation(node.fen)[1] * 2 - 1
  if (type < 1 || type > TYPES || start < 1) {
    throw new Error('Invalid CBL v2 game type or starting sequence')
  }
  // A missing or empty result is written as `*`.
  const result = results.indexOf(info.result || '*')
  if (result < 0) throw new Error('Invalid CBL v2 game result')

  const writer = new CblV2FieldWriter(stored?.texts)
  writer.writeBytes(writeSquares(node.fen, stored))
  writer.writeU32(type)
  writer.writeText('event', info.event)
  writer.writeU32(start)
  writer.writeText('title', info.title)
  writer.writeText('from', info.from)
  writer.writeText('other', info.other)
  writer.writeText('place', info.place)
  writer.writeText('date', info.date)
  writer.writeText('red', info.red)
  writer.writeText('black', info.black)
  writer.writeU32(result + 1)
  writer.writeText('remark', info.remark)
  writer.writeText('remarkmail', info.remarkmail)
  writer.writeText('author', info.author)
  writer.writeText('authormail', info.authormail)
  // Joined because the stored text has `||` for its breaks. The remark above is neither split on
  // reading nor joined here.
  writer.writeText('comment', joinLines(node.comment))
  writer.writeByte(fenIsB(node.fen) ? 0 : 1)
  writer.writeTime('createtime', info.createtime)
  writer.writeTime('modifytime', info.modifytime)
  // The moves are copied or written as a whole; one changed comment means a new section, in which
  // known names are still reused.
  const isSameTree = stored && treeFingerprint(stored.root) === treeFingerprint(node)
  writer.writeBytes(isSameTree ? stored.section : writeCblV2Moves(node, stored))
  return withLength(writer.toBytes())
}

/** A game's length in its book counts itself. */
export function withLength(game: Uint8Array): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(LENGTH_SIZE + game.length)
  // `bytes.length` already includes the four bytes of the length itself.
  writeU32(bytes, 0, bytes.length)
  bytes.set(game, LENGTH_SIZE)
  return bytes
}

function parseGame(bytes: Uint8Array): StoredGame {
  const stored = parseHead(bytes)
  readTree(stored)
  return stored
}

/**
 * Fills the root that `parseHead` left without children, so it should run once for each parsed
 * head.
 */
function readTree(stored: StoredGame): PlainMoveNode {
  readCblV2Moves(stored)
  return stored.root
}

/** Everything but the moves. */
function parseHead(bytes: Uint8Array): StoredGame {
  const reader = new CblV2Reader(bytes)
  const squares = reader.take(SLOT_LETTERS.length)
  // The properties are read in the order in which they stand here, so moving one would shift every
  // field after it.
  const info = {
    type: reader.readU32(),
    event: reader.readText('event'),
    start: reader.readU32(),
    title: reader.readText('title'),
    from: reader.readText('from'),
    other: reader.readText('other'),
    place: reader.readText('place'),
    date: reader.readText('date'),
    red: reader.readText('red'),
    black: reader.readText('black'),
    result: readResult(reader.readU32()),
    remark: reader.readText('remark'),
    remarkmail: reader.readText('remarkmail'),
    author: reader.readText('author'),
    authormail: reader.readText('authormail'),
  }
  const comment = splitLines(reader.readText('comment'))
  const redFirst = reader.readByte()
  const createtime = reader.readTime('createtime')
  const modifytime = reader.readTime('modifytime')
  if (redFirst > 1 || info.start < 1) throw new Error('Invalid CBL v2 initial turn')

  const side = redFirst === 1 ? 'w' : 'b'
  // Two plies make one move number: 3 and 4 both give 2.
  const fen = `${readBoard(squares)} ${side} - - 0 ${Math.ceil(info.start / 2)}`
  const root: PlainMoveNode = { fen, comment, next: [], defaultIndex: 0 }
  return {
    info: { ...info, createtime, modifytime },
    root,
    texts: reader.texts,
    squares,
    section: reader.takeRest(),
  }
}

function readResult(code: number): string {
  // Code 0 looks up index -1 and so fails like a code above 4.
  const result = results[code - 1]
  if (!result) throw new Error('Invalid CBL v2 game result')
  return result
}

/** Each slot holds file and row of its piece, counted from 1. */
function readBoard(squares: Uint8Array): string {
  const board = Array.from({ length: 90 }, () => '*')
  for (const [slot, square] of squares.entries()) {
    // Zero marks a piece that is not on the board.
    if (square === 0) continue
    const [file, row] = [(square >> 4) - 1, (square & 15) - 1]
    // 0x1a gives file 0 and row 9, index 81. A row past 9 needs no test of its own: its index lies
    // beyond the 90 entries, where undefined is not `*`.
    const isFree = file >= 0 && file < 9 && row >= 0 && board[9 * row + file] === '*'
    if (!isFree) throw new Error('Invalid CBL v2 board position')
    board[9 * row + file] = SLOT_LETTERS[slot]
  }
  return arrayToFen(board)
}

function writeSquares(fen: string, stored?: StoredGame): Uint8Array {
  // Keeps the old slots for an unchanged board, since two like pieces may stand in either order.
  if (stored && boardField(fen) === boardField(stored.root.fen ?? '')) return stored.squares
  const { squares, hasAll } = fillSlots(fenToArray(fen))
  if (!hasAll) throw new Error('CBL v2 board exceeds piece slots')
  // The reverse of `readBoard`: index 81 gives 1 * 16 + 9 + 1, which is 0x1a.
  return Uint8Array.from(squares, (index) =>
    index === undefined ? 0 : ((index % 9) + 1) * 16 + Math.floor(index / 9) + 1,
  )
}

/**
 * Equal strings mean equal trees: in pre-order, the number of children of each node fixes the
 * shape. The default index counts as well, because it decides the order in which moves are
 * written.
 */
export function treeFingerprint(root: PlainMoveNode): string {
  const nodes = Array.from(walkPreOrder(root), ({ fen, move, comment, defaultIndex, next }) => [
    fen ?? move,
    comment,
    defaultIndex,
    next.length,
  ])
  return JSON.stringify(nodes)
}
