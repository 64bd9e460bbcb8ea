/*
 * Turns PGN text into a jieqi record, and tells whether a text or a start position belongs to that
 * game. A variant tag is enough, and so is a FEN that isJieqiDealFen recognises. The parser splits
 * the text into pieces once and takes both the tags and the line of moves from them, while the
 * game's info is read from the text itself. The metadata check looks at the FEN of a node that was
 * already read, not at the FEN tag.
 */
import { ChessPieceType } from '@/core/board/pieces'
import { fenToBoard } from '@/core/board/position'
import type { KestruneInfo } from '@/core/kestrune/info'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { defaultFen } from '@/core/kestrune/position/position'
import { dataToInfo_PGN } from '@/core/kestrune/text/pgn'
import { type PgnPiece, readPgnPieces, readTags } from '@/core/kestrune/text/pgnPieces'
import type { PlainMoveNode } from '@/core/types'
import { COVERED_TYPES, JIEQI_START_BOARD, jieqiPieceSide, jieqiPieceType } from './pieces'
import { jieqiSquareFromName } from './squares'

export interface JieqiMeta {
  variant: 'jieqi'
  /**
   * Absent when jieqiVariantMeta made the metadata, which names the variant and nothing else.
   */
  jieqi?: {
    v: number
    /** The start position, when it was set up. */
    root?: string
    /** Squares whose pieces nobody has seen. */
    unknown?: number[]
  }
}

interface JieqiRecord {
  node: PlainMoveNode
  meta: JieqiMeta
  info: KestruneInfo
}

const { KING } = ChessPieceType
/**
 * The default sort compares as strings, which is enough here because each kind is a single digit.
 */
const BOTH_SETS = [...COVERED_TYPES, ...COVERED_TYPES].toSorted().join()
/**
 * Takes h2e2, H2-E2 and the like; matchAll throws without the g flag.
 */
const MOVE = /[a-i]\d-?[a-i]\d/gi

/** Reads a game of covered pieces, whose variations no text holds; null for any other text. */
export function parseJieqiPgn(text: string): JieqiRecord | null {
  const pieces = readPgnPieces(text)
  const tags = readTags(pieces)
  if (!namesJieqi(tags) && !isJieqiDealFen(tags.get('fen') ?? '')) return null

  const root = tags.get('jieqiroot')
  // Blanks at either end would leave empty names, which the filter drops. A tag of blanks alone
  // still gives an empty list.
  const unknown = tags.get('jieqiunknown')?.split(/\s+/).filter(Boolean)
  const { moves, comments } = readLine(pieces)
  // With || an empty FEN tag falls back to defaultFen just as a missing one does.
  return {
    node: stepListToNode(tags.get('fen') || defaultFen, moves, comments),
    meta: {
      variant: 'jieqi',
      jieqi: {
        v: 1,
        ...(root && { root }),
        ...(unknown && { unknown: unknown.map(jieqiSquareFromName) }),
      },
    },
    info: dataToInfo_PGN(text),
  }
}

/** What a record's metadata says when its text or its start position belongs to that game. */
export function jieqiVariantMeta(
  node: PlainMoveNode | null,
  _info: KestruneInfo | null,
  text: string,
): JieqiMeta | null {
  const isJieqi = namesJieqi(readTags(readPgnPieces(text))) || isJieqiDealFen(node?.fen ?? '')
  return isJieqi ? { variant: 'jieqi' } : null
}

/** Whether all pieces stand where a game begins, but not those that usually stand there. */
export function isJieqiDealFen(fen: string): boolean {
  const board = fenToBoard(fen)
  const isInPlace = JIEQI_START_BOARD.every((usual, square) => {
    const piece = board[square]
    // Empty squares and kings must match exactly; elsewhere the side alone counts.
    if (usual === 0 || jieqiPieceType(usual) === KING) return piece === usual
    return piece !== 0 && jieqiPieceSide(piece) === jieqiPieceSide(usual)
  })
  if (!isInPlace || board.every((piece, square) => piece === JIEQI_START_BOARD[square]))
    return false
  // A king on a dealt square is dropped here too, so fewer than 30 kinds remain and the comparison
  // fails.
  const dealt = Array.from(board, jieqiPieceType).filter((type) => type > KING)
  return dealt.toSorted().join() === BOTH_SETS
}

function namesJieqi(tags: ReadonlyMap<string, string>): boolean {
  return tags.get('variant')?.trim().toLowerCase() === 'jieqi'
}

function readLine(pieces: readonly PgnPiece[]): { moves: string[]; comments: string[] } {
  const moves: string[] = []
  const comments: string[] = []
  for (const piece of pieces) {
    // A comment is filed under the number of moves before it: 0 is the start position, 2 the
    // second move. A later one at the same place replaces it.
    if (piece.kind === 'comment') comments[moves.length] = piece.comment
    if (piece.kind !== 'moves') continue
    for (const [move] of piece.text.matchAll(MOVE)) {
      moves.push(move.replace('-', '').toLowerCase())
    }
  }
  return { moves, comments }
}
