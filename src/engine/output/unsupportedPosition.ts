/*
 * Turns an engine's refusal of a position into a sentence for the user. An error record is first
 * mapped to a typed problem; the problem's code then completes a translation key, and its other
 * properties fill the placeholders. A null problem means that the cause can't be named and ends in
 * a general message. Nothing here keeps state, so a problem found before the engine was asked can
 * enter at the formatting step.
 */
import { translateMoveName } from '@/core/board/moveNames'
import type { EngineSupportProblem } from '@/core/board/engineSupport'
import type { Side } from '@/core/types'
import { type EngineErrorRecord, parseEngineError } from './engineErrors'

/** Why the engine can't take a position, whether it said so or the position was checked before. */
export type UnsupportedProblem =
  | EngineSupportProblem
  | { code: 'pieceCount'; side: Side; piece: string; limit: number }
  | { code: 'illegalMove'; move: string }
  | {
      code:
        | 'kingCount'
        | 'redKingAttacked'
        | 'blackKingAttacked'
        | 'invalidFen'
        | 'rule60OutOfRange'
        | 'gamePlyOutOfRange'
    }

export interface MessageContext {
  t: (key: string, named?: Record<string, unknown>) => string
  language: string
}

/** By the engine's names of the pieces. */
export const PIECE_GLYPHS: Readonly<Record<Side, Readonly<Record<string, string>>>> = {
  w: {
    king: '帅',
    advisor: '仕',
    bishop: '相',
    pawn: '兵',
    rook: '车',
    knight: '马',
    cannon: '炮',
  },
  b: {
    king: '将',
    advisor: '士',
    bishop: '象',
    pawn: '卒',
    rook: '车',
    knight: '马',
    cannon: '炮',
  },
}

const SIDES: Readonly<Record<string, Side>> = { red: 'w', black: 'b' }

/** null when the record doesn't say enough to name the problem. */
export function toUnsupportedProblem(
  record: EngineErrorRecord | null | undefined,
  fen = '',
): UnsupportedProblem | null {
  if (!record) return null
  const { code, fields = {} } = record.code === undefined ? parseEngineError(record.reason) : record
  // Without a known side the cases below differ: king_count falls back to a text that names no
  // side, king_capturable works the side out from the FEN, and the piece cases give up, because
  // the glyph depends on the side.
  const side: Side | undefined = SIDES[fields.side]
  const piece = side && PIECE_GLYPHS[side][fields.piece]

  switch (code) {
    case 'piece_off_square':
      return piece ? { code: 'pieceOffSquare', side, piece } : null
    case 'piece_count':
      return piece ? { code: 'pieceCount', side, piece, limit: Number(fields.limit) } : null
    case 'king_count':
      if (!side) return { code: 'kingCount' }
      return { code: side === 'w' ? 'redKingCount' : 'blackKingCount' }
    case 'king_capturable':
      // A king can only be captured when the side to move attacks it, so the king in question
      // belongs to the other side.
      return attackedKing(side ?? sideNotToMove(fen))
    case 'illegal_move':
      return fields.move ? { code: 'illegalMove', move: fields.move } : null
    case 'too_many_pieces':
      return { code: 'tooManyPieces' }
    case 'invalid_fen':
      return { code: 'invalidFen' }
    case 'rule60_out_of_range':
      return { code: 'rule60OutOfRange' }
    case 'game_ply_out_of_range':
      return { code: 'gamePlyOutOfRange' }
    default:
      return null
  }
}

function attackedKing(side: Side | null): UnsupportedProblem | null {
  if (!side) return null
  return { code: side === 'w' ? 'redKingAttacked' : 'blackKingAttacked' }
}

function sideNotToMove(fen: string): Side | null {
  const turn = fen.trim().split(/\s+/)[1]
  if (!turn) return null
  // Whatever isn't `b` counts as red to move: a FEN whose second field is `w` answers `b`, which
  // becomes blackKingAttacked.
  return turn === 'b' ? 'w' : 'b'
}

export function formatEngineUnsupported(
  problem: UnsupportedProblem,
  { t, language }: MessageContext,
): string {
  const key = `gui.engineUnsupported.${problem.code}`
  if (problem.code === 'illegalMove') return t(key, { move: problem.move })
  // This test also narrows the union, so that side and piece can be read below.
  if (!('piece' in problem)) return t(key)
  // The spread stands first so that the translated side and piece replace the raw ones, while a
  // value such as limit passes through. The glyph itself stays when there is no translation.
  return t(key, {
    ...problem,
    side: t(problem.side === 'w' ? 'gui.redSide' : 'gui.blackSide'),
    piece: translateMoveName(problem.piece, language) || problem.piece,
  })
}

export function positionRejectedText(
  problem: UnsupportedProblem | null,
  context: MessageContext,
): string {
  if (!problem) return context.t('gui.enginePositionRejected')
  const reason = formatEngineUnsupported(problem, context)
  return context.t('gui.engineUnsupported.prefix', { reason })
}
