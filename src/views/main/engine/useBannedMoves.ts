import { showToast } from 'vant'
import { computed, shallowRef } from 'vue'
import { listLegalMoves } from '@/core/evaluation/legalMoves'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import type { GameState } from '../game/useGameState'

interface Bans {
  /** The position in which the moves are banned. */
  node: MoveTreeNode
  moves: readonly string[]
}

/** Moves that the user doesn't want to see from the engine, in one position at a time. */
export function useBannedMoves({ game, revision }: GameState) {
  const bans = shallowRef<Bans | null>(null)

  const banMoves = computed(() => {
    void revision.value
    return bannedAt(game.moveTree)
  })

  /** The moves that are left for the engine; null for all. */
  const searchMoves = computed(() =>
    banMoves.value.length > 0 ? movesBut(game.moveTree, banMoves.value) : null,
  )

  function bannedAt(node: MoveTreeNode): readonly string[] {
    return bans.value?.node === node ? bans.value.moves : []
  }

  function movesBut(node: MoveTreeNode, banned: readonly string[]): string[] {
    return listLegalMoves(node.getFen() ?? '').filter((move) => !banned.includes(move))
  }

  /** False when it is the last move that the engine has; then it stays allowed. */
  function ban(node: MoveTreeNode, move: string): boolean {
    const moves = [...new Set([...bannedAt(node), move])]
    if (movesBut(node, moves).length === 0) {
      showToast(translate('gui.noOtherEngineMove'))
      return false
    }
    bans.value = { node, moves }
    return true
  }

  function clearBans(): void {
    bans.value = null
  }

  /** Lifts the bans once the board has left their position. */
  function clearBansElsewhere(): void {
    if (bans.value?.node !== game.moveTree) clearBans()
  }

  return { banMoves, searchMoves, ban, clearBans, clearBansElsewhere }
}
