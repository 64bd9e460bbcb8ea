import { fenToTurn } from '@/core/board/position'
import { MOST_MOVES } from '@/core/tree/gameSize'
import type { PlainMoveNode, Side } from '@/core/types'
import { info, kestruneInfoKeys } from '../info'
import { ICCS2Node_NoFen, Node2ICCS_NoFen } from '../notation/iccs'
import { stepList2nodeList, stepListToNode } from '../notation/moveLists'
import { type Notation, notations } from '../notation/notation'
import { RegExp as patterns } from '../notation/patterns'
import { vietnameseToWxf, writeWithPoints } from '../notation/wxf'
import { roundFen, roundMove } from '../position/mirror'
import { boardPattern, defaultFen, fenChangePlayer } from '../position/position'
import { cutFirstGame, findFirstMover } from './firstGame'
import type { PgnPiece } from './pgnPieces'

interface MoveText {
  moves: string[]
  /** The start position's comment, then each move's. */
  comments: string[]
  /** Null when the text doesn't tell. */
  firstMover: Side | null
}

const infoTags = new Set(
  [...kestruneInfoKeys, ...Object.values(info.pgn)].map((name) => name?.toLowerCase()),
)

/** How the moves of a notation become ones that its pattern finds. */
const rewrite: Partial<Record<Notation, (text: string) => string>> = {
  WXF: writeWithPoints,
  Vietnamese: vietnameseToWxf,
}

/**
 * Reads the main line of a game, as far as it is legal. The expected notation comes first, but a
 * text in which it finds no legal move is tried in the others.
 */
export function readMainLine(pieces: readonly PgnPiece[], expected: Notation): PlainMoveNode {
  const start = findStart(pieces) ?? defaultFen
  const comments = pieces.flatMap((piece) => (piece.kind === 'comment' ? [piece.comment] : []))
  const text = joinMoves(pieces)

  const others = notations.filter((notation) => notation !== expected)
  const body = cutFirstGame(dropVariations(text, /[()（）]/g), start)
  // Some put a whole game in full-width parentheses.
  const bodies = text.includes('（')
    ? [body, cutFirstGame(dropVariations(text, /[()]/g), start)]
    : [body]
  for (const moveText of bodies) {
    for (const notation of [expected, ...others]) {
      const line = findMoves(moveText, comments, notation)
      const [fen, ...moves] = readLegalMoves(line, start)
      if (moves.length > 0) return stepListToNode(fen, moves, line.comments)
    }
  }
  return stepListToNode(start, [], findMoves(body, comments, expected).comments)
}

/** The position of a FEN tag, or one that stands by itself: comments and titles only quote theirs. */
function findStart(pieces: readonly PgnPiece[]): string | null {
  const tag = pieces.findLast((piece) => piece.kind === 'tag' && /^fen$/i.test(piece.name))
  const own = pieces.filter(
    (piece) =>
      piece.kind !== 'comment' && !(piece.kind === 'tag' && infoTags.has(piece.name.toLowerCase())),
  )
  return findPosition(tag?.text ?? '') ?? findPosition(own.map(({ text }) => text).join(''))
}

/** The text of the moves alone, with "{0}", "{1}" … in place of the comments. */
function joinMoves(pieces: readonly PgnPiece[]): string {
  let comments = 0
  const texts = pieces.map((piece) => {
    if (piece.kind === 'comment') return `{${comments++}}`
    return piece.kind === 'moves' ? piece.text : ' '
  })
  return texts.join('').replace(new RegExp(boardPattern, 'g'), ' ')
}

/** Takes out what stands in parentheses, on one line or over several; a single one stays. */
function dropVariations(text: string, parentheses: RegExp): string {
  const open: number[] = []
  const cuts: [start: number, end: number][] = []
  for (const { 0: parenthesis, index } of text.matchAll(parentheses)) {
    if ('(（'.includes(parenthesis)) {
      open.push(index)
      continue
    }
    const start = open.pop()
    if (start === undefined) continue
    while ((cuts.at(-1)?.[0] ?? -1) > start) cuts.pop()
    cuts.push([start, index + 1])
  }

  const kept: string[] = []
  let at = 0
  for (const [start, end] of cuts) {
    kept.push(text.slice(at, start))
    at = end
  }
  return `${kept.join(' ')} ${text.slice(at)}`
}

function findMoves(body: string, comments: readonly string[], notation: Notation): MoveText {
  const text = rewrite[notation]?.(body) ?? body
  const pattern = notation === 'Vietnamese' ? 'WXF' : notation
  const { source, flags } = patterns()[pattern]
  const found: MoveText = { moves: [], comments: [], firstMover: null }
  const tokens = new RegExp(`\\{(\\d+)\\}|(1-0|0-1|1/2-1/2)|${source}`, flags)
  let firstAt = 0
  for (const { 0: token, 1: comment, 2: result, index } of text.matchAll(tokens)) {
    if (comment) {
      const place = found.moves.length
      const earlier = found.comments[place]
      const added = comments[Number(comment)]
      found.comments[place] = earlier ? `${earlier}\n${added}` : added
    } else if (result) {
      if (found.moves.length > 0 && standsAlone(text, index, index + result.length)) break
    } else if (pattern !== 'WXF' || !/^\d[^P]/i.test(token)) {
      if (found.moves.length === 0) firstAt = index
      found.moves.push(pattern === 'Node' ? Node2ICCS_NoFen(token) : token)
    }
  }
  return { ...found, firstMover: findFirstMover(found.moves, text.slice(0, firstAt)) }
}

/** A date such as 2021-05-03 holds "1-0" too. */
function standsAlone(text: string, start: number, end: number): boolean {
  return !/[\d-]/.test(text.charAt(start - 1)) && !/[\d\-/]/.test(text.charAt(end))
}

/**
 * Records may leave out that black begins, or count the squares from black's side. Where the writing
 * of the moves doesn't tell, the reading that accepts more of them wins, an earlier one before a later.
 */
function readLegalMoves({ moves: found, firstMover }: MoveText, given: string): string[] {
  // One more than a game may have is enough to refuse it.
  const moves = found.slice(0, MOST_MOVES + 1)
  const start = firstMover && firstMover !== fenToTurn(given) ? fenChangePlayer(given) : given
  const asGiven = stepList2nodeList(moves, start)
  if (asGiven.length > moves.length) return asGiven
  const otherSide = firstMover ? [] : stepList2nodeList(moves, fenChangePlayer(start))
  const best = otherSide.length > asGiven.length ? otherSide : asGiven
  const turned = stepList2nodeList(moves.map(turnMove), roundFen(best[0]))
  return turned.length > best.length ? turned : best
}

function turnMove(move: string): string {
  const node = ICCS2Node_NoFen(move)
  return node === 'none' ? node : Node2ICCS_NoFen(roundMove(node))
}

/** A board, with its side to move where one follows, in either case and after any white space. */
const loosePosition = new RegExp(`(${boardPattern})(?:\\s+([wbr])(?![a-z]))?`, 'i')

/** The first position in a text, the most complete form first; fields that it leaves out are added. */
export function findPosition(text: string): string | null {
  const { FenLong, FenShort } = patterns()
  const long = FenLong.exec(text)
  if (long) return long[0].replace(/\s+/g, ' ')
  const short = FenShort.exec(text)
  if (short) return `${short[0].replace(/\s/, ' ')} - - 0 1`
  const loose = loosePosition.exec(text)
  if (!loose) return null
  return `${loose[1]} ${loose[2]?.toLowerCase() === 'b' ? 'b' : 'w'} - - 0 1`
}
