import { showFailToast } from 'vant'
import { checkEngineSupport } from '@/core/board/engineSupport'
import { isKingCapturable } from '@/core/game/rules'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { BoardArray, Side } from '@/core/types'
import { type UnsupportedProblem, positionRejectedText } from '@/engine/output/unsupportedPosition'
import { i18n, translate } from '@/locales'

/** Keeps positions from the engine that it can't take, and tells the user why. */
export function useEngineSupport(game: Xiangqi) {
  let lastUnsupportedFen: string | null = null

  /** What the engine has against the position on the board; null for nothing. The user is told once. */
  function notifyEngineUnsupported(): string | null {
    const message = unsupportedReason(game.board, game.turn)
    if (message === null) {
      lastUnsupportedFen = null
      return null
    }
    const fen = game.getFen()
    if (fen !== lastUnsupportedFen) showFailToast({ message, position: 'top' })
    lastUnsupportedFen = fen
    return message
  }

  /** The next look at the position tells it anew: somebody asked for the engine. */
  function forgetUnsupported(): void {
    lastUnsupportedFen = null
  }

  return { notifyEngineUnsupported, forgetUnsupported }
}

/** Why the engine can't take a position, in the user's words; null when it can. */
export function unsupportedReason(board: BoardArray, turn: Side): string | null {
  const problem = findProblem(board, turn)
  const context = { t: translate, language: i18n.global.locale.value }
  return problem && positionRejectedText(problem, context)
}

function findProblem(board: BoardArray, turn: Side): UnsupportedProblem | null {
  const problem = checkEngineSupport(board)
  if (problem || !isKingCapturable(board, turn)) return problem
  return { code: turn === 'w' ? 'blackKingAttacked' : 'redKingAttacked' }
}
