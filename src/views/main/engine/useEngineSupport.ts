import { showFailToast } from 'vant'
import { checkEngineSupport } from '@/core/board/engineSupport'
import type { Xiangqi } from '@/core/game/xiangqi'
import { type UnsupportedProblem, positionRejectedText } from '@/engine/output/unsupportedPosition'
import { i18n, translate } from '@/locales'

/** Keeps positions from the engine that it can't take, and tells the user why. */
export function useEngineSupport(game: Xiangqi) {
  let lastUnsupportedFen: string | null = null

  /** Whether the position on the board is one of them. It is told once. */
  function notifyEngineUnsupported(): boolean {
    const problem = findProblem(game)
    const fen = problem && game.getFen()
    if (problem && fen !== lastUnsupportedFen) {
      const message = positionRejectedText(problem, {
        t: translate,
        language: i18n.global.locale.value,
      })
      showFailToast({ message, position: 'top' })
    }
    lastUnsupportedFen = fen
    return problem !== null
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
