import { isMoveText } from '@/core/board/moves'
import { fenToTurn } from '@/core/board/position'
import { checkMoveCount } from '@/core/tree/gameSize'
import type { PlainMoveNode, Side } from '@/core/types'
import { info, kestruneInfoKeys } from '../info'
import { ICCS2Node_NoFen, Node2ICCS_NoFen } from '../notation/iccs'
import { stepList2nodeList, stepListToNode } from '../notation/moveLists'
import { type Notation, notations } from '../notation/notation'
import { anyMove, RegExp as patterns } from '../notation/patterns'
import { vietnameseToWxf, writeWithPoints } from '../notation/wxf'
import { roundFen, roundMove } from '../position/mirror'
import { boardPattern, defaultFen, fenChangePlayer } from '../position/position'
import { findGames, type GamePlace } from './findGames'
import { type GameText, noteReader, readGameText, withoutParentheses } from './gameText'
import { type PgnPiece, splitPgnGames } from './pgnPieces'
import { findPlayedMoves, type PlayedMoves } from './playedMoves'
import { writtenSide } from './remarks'
import type { WrittenMove } from './turns'

const infoTags = new Set(
  [...kestruneInfoKeys, ...Object.values(info.pgn)].map((name) => name?.toLowerCase()),
)

/** How the moves of a notation become ones that its pattern finds, each in its place. */
const rewrite: Partial<Record<Notation, (text: string) => string>> = {
  WXF: writeWithPoints,
  Vietnamese: vietnameseToWxf,
}

/** A remark in another notation than the game's names a move or two. */
const MOST_IN_REMARK = 2

/** More than anybody reads in a note. */
export const LONGEST_REST = 20_000

/**
 * Reads the main line of a game. The expected notation comes first, but a text in which it finds hardly
 * a legal move is tried in the others. The line ends before the first move that can't be played, which
 * `unplayed` then names; the rest of the text becomes a note on the last move.
 */
export function readMainLine(pieces: readonly PgnPiece[], expected: Notation): PlainMoveNode {
  const start = findStart(pieces) ?? defaultFen
  const text = readGameText(pieces)
  const readings = [withoutParentheses(text, /[()（）]/g)]
  // Some put a whole game in full-width parentheses, others the moves of one side.
  if (text.moves.includes('（')) readings.push(withoutParentheses(text, /[()]/g))
  if (isOneSided(readings[0].moves) && !isOneSided(text.moves)) readings.unshift(text)

  let unread: Line | null = null
  for (const reading of readings) {
    const [place] = findGames(reading.moves, start)
    let short: Line | null = null
    for (const notation of [expected, ...notations.filter((other) => other !== expected)]) {
      const line = readLine(reading, place, notation, start)
      if (line.moves.length > MOST_IN_REMARK) return lineToTree(line)
      if (line.moves.length > (short?.moves.length ?? 0)) short = line
      if (!unread || (line.unplayed && !unread.unplayed)) unread = line
    }
    if (short) return lineToTree(short)
  }
  // In a copied PDF blanks may part all characters.
  if (!unread?.unplayed && spacedMove.test(text.moves)) {
    return readMainLine(pieces.map(withoutBlanks), expected)
  }
  return unread ? lineToTree(unread) : stepListToNode(start, [])
}

const spacedMove = /[进進退平][^\S\n]+\S/

function withoutBlanks(piece: PgnPiece): PgnPiece {
  return piece.kind === 'moves' ? { ...piece, text: piece.text.replace(/[^\S\n]/g, '') } : piece
}

function isOneSided(text: string): boolean {
  const moves = Array.from(text.matchAll(new RegExp(anyMove, 'gi')))
  const sides = moves.flatMap(([move]) => writtenSide(move) ?? [])
  return sides.length > 1 && sides.every((side) => side === sides[0])
}

interface Line {
  text: GameText
  place: GamePlace
  start: string
  /** As coordinates, and as the text writes them. */
  moves: readonly string[]
  written: readonly WrittenMove[]
  unplayed: WrittenMove | null
}

/** How many moves of a text belong to its games, as far as one can tell without playing them. */
export function countMoves(text: string, notation: Notation): number {
  let count = 0
  for (const pieces of splitPgnGames(text)) {
    const reading = withoutParentheses(readGameText(pieces), /[()（）]/g)
    for (const place of findGames(reading.moves, defaultFen)) {
      count += findWrittenMoves(reading, place, notation, 'w').moves.length
    }
  }
  return count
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

function findWrittenMoves(
  text: GameText,
  place: GamePlace,
  notation: Notation,
  given: Side,
): PlayedMoves {
  const body = text.moves.slice(place.at, place.movesEnd)
  const { source, flags } = patterns()[notation === 'Vietnamese' ? 'WXF' : notation]
  // After a digit at the beginning comes a pawn's letter: "12-1" belongs to a date.
  const pattern = new RegExp(source.includes('RNHBE') ? `(?!\\d[^Pp])${source}` : source, flags)
  return findPlayedMoves(rewrite[notation]?.(body) ?? body, pattern, given)
}

function readLine(text: GameText, place: GamePlace, notation: Notation, given: string): Line {
  const played = findWrittenMoves(text, place, notation, fenToTurn(given))
  checkMoveCount(played.moves.length)
  const [start, ...line] = playMoves(played, given)
  const isWhole = line.length === played.moves.length && !played.misfit
  const moves = isWhole ? line : line.slice(0, played.doubtfulFrom)
  const written = played.moves.slice(0, moves.length)
  return {
    text,
    place,
    start,
    moves,
    written,
    unplayed: played.moves.at(moves.length) ?? played.misfit,
  }
}

function lineToTree({ text, place, start, moves, written, unplayed }: Line): PlainMoveNode {
  const readNotes = noteReader(text)
  const comments: string[] = []
  let from = 0
  for (const move of written) {
    comments.push(readNotes(from, place.at + move.at, comments.length > 0))
    from = place.at + move.end
  }
  if (!unplayed) {
    comments.push(readNotes(from, place.end, moves.length > 0))
    return stepListToNode(start, moves, comments)
  }
  const restAt = place.at + unplayed.from
  const note = readNotes(from, restAt, moves.length > 0)
  const rest = text.whole.slice(restAt, place.end).trim().slice(0, LONGEST_REST)
  comments.push(note ? `${note}\n${rest}` : rest)
  return { ...stepListToNode(start, moves, comments), unplayed: unplayed.text }
}

/**
 * Records may leave out that black begins, or count the squares from black's side. Where the writing
 * of the moves doesn't tell, the reading that accepts more of them wins, an earlier one before a later.
 */
function playMoves({ moves: written, firstMover }: PlayedMoves, given: string): string[] {
  const moves = written.map(({ text }) =>
    isMoveText(text.toLowerCase()) ? Node2ICCS_NoFen(text) : text,
  )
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
