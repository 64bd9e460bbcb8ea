import { showFailToast } from 'vant'
import { checkEngineSupport } from '@/core/board/engineSupport'
import type { Xiangqi } from '@/core/game/xiangqi'
import { type UnsupportedProblem, positionRejectedText } from '@/engine/output/unsupportedPosition'
import { i18n, translate } from '@/locales'

/** Keeps positions from the engine that it can't take, and tells the user why. */
export function useEngineSupport(game: Xiangqi) {
  let lastUnsupportedFen: string | null = null

  /** What the engine has against the position on the board; null for nothing. The user is told once. */
  function notifyEngineUnsupported(): string | null {
    const problem = findProblem(game)
    if (!problem) {
      lastUnsupportedFen = null
      return null
    }
    const message = positionRejectedText(problem, {
      t: translate,
      language: i18n.global.locale.value,
    })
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

function findProblem({ board, turn, isKingCapturable }: Xiangqi): UnsupportedProblem | null {
  const problem = checkEngineSupport(board)
  if (problem || !isKingCapturable(board, turn)) return problem
  return { code: turn === 'w' ? 'blackKingAttacked' : 'redKingAttacked' }
}
