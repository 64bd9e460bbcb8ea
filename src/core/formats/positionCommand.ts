/*
 * Recognises the position commands that programs send to chess engines and turns them into a game.
 * `parsePositionCommand` splits the text at `moves` and checks only its form, with `readPosition`
 * judging the part in front. `positionTextToTree` then plays the moves to see that they are legal.
 * Null means that the text is something else, so a caller can try other readers.
 */
import { isMoveText } from '@/core/board/moves'
import { CharToPieceMap } from '@/core/board/pieces'
import { adoptFen, readBoard } from '@/core/board/position'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import {
  completeFen,
  defaultFen,
  fenToSituation,
  type Situation,
} from '@/core/kestrune/position/position'
import { playLegalMove } from '@/core/kestrune/rules/rules'
import { checkMoveCount } from '@/core/tree/gameSize'
import type { PlainMoveNode } from '@/core/types'

interface PositionCommand {
  fen: string
  moves: string[]
}

const MOST_FEN_FIELDS = 6

/**
 * Reads what programs tell engines: "position startpos moves h2e2". Without the first word it needs
 * moves, since a bare position can be the beginning of any record.
 */
export function parsePositionCommand(text: string): PositionCommand | null {
  // An empty text still gives one word, the empty one, so `words[0]` exists.
  const words = text.trim().split(/\s+/)
  const isNamed = words[0].toLowerCase() === 'position'
  if (isNamed) words.shift()
  const movesAt = words.indexOf('moves')
  const [position, moves] =
    movesAt < 0 ? [words, []] : [words.slice(0, movesAt), words.slice(movesAt + 1)]

  // A bare position needs both: no `position` in front, and the word `moves` behind it.
  const fen = readPosition(position, !isNamed && movesAt >= 0)
  const played = moves.map((move) => move.toLowerCase())
  return fen && played.every(isMoveText) ? { fen, moves: played } : null
}

/** The game of such a command; null when one of its moves isn't legal. */
export function positionTextToTree(text: string): PlainMoveNode | null {
  const command = parsePositionCommand(text)
  if (!command) return null
  // This throws for too many moves, and does so before the costly playing of them.
  checkMoveCount(command.moves.length)
  let cells: Situation | null = fenToSituation(command.fen)
  for (const move of command.moves) {
    // Each move is played on the board that the one before left, so one illegal move rejects the
    // whole line.
    cells = playLegalMove(cells, move)
    if (!cells) return null
  }
  return stepListToNode(command.fen, command.moves)
}

function readPosition([first, ...rest]: readonly string[], mayBeBare: boolean): string | null {
  if (first === 'startpos') return rest.length === 0 ? defaultFen : null
  // Without `fen`, and where a bare position isn't allowed, the fields stay empty and the missing
  // side gives null below.
  const fields = first === 'fen' ? rest : mayBeBare ? [first, ...rest] : []
  const [, side = ''] = fields
  // The side is required, while the fields after it may be absent.
  if (fields.length > MOST_FEN_FIELDS || !/^[wbr]$/i.test(side)) return null
  const fen = adoptFen(fields.join(' '))
  // The board is read only to see whether it is valid, so the callback does nothing.
  return readBoard(fen, CharToPieceMap, () => {}) ? completeFen(fen) : null
}
