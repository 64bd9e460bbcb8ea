import { showToast } from 'vant'
import { type Ref, computed, shallowRef, watch } from 'vue'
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
  /** Suggestions that the user wouldn't have. They may come again once the board has left their position. */
  const refused = shallowRef<Bans | null>(null)
  /** Replies of the engine that were taken back. Each new one leaves the position for a while. */
  const takenBack = shallowRef<Bans | null>(null)

  const banMoves = computed(() => {
    void revision.value
    return bannedAt(game.moveTree)
  })

  /** The moves that are left for the engine; null for all. */
  const searchMoves = computed(() =>
    banMoves.value.length > 0 ? movesBut(game.moveTree, banMoves.value) : null,
  )

  watch(revision, () => {
    if (refused.value?.node !== game.moveTree) refused.value = null
  })

  function bannedAt(node: MoveTreeNode): readonly string[] {
    return [takenBack.value, refused.value].flatMap((bans) =>
      bans?.node === node ? bans.moves : [],
    )
  }

  function movesBut(node: MoveTreeNode, banned: readonly string[]): string[] {
    return listLegalMoves(node.getFen() ?? '').filter((move) => !banned.includes(move))
  }

  /** False when it is the last move that the engine has; then it stays allowed. */
  function ban(list: Ref<Bans | null>, node: MoveTreeNode, move: string): boolean {
    if (movesBut(node, [...bannedAt(node), move]).length === 0) {
      showToast(translate('gui.noOtherEngineMove'))
      return false
    }
    const known = list.value?.node === node ? list.value.moves : []
    list.value = { node, moves: [...new Set([...known, move])] }
    return true
  }

  function clearBans(): void {
    refused.value = null
    takenBack.value = null
  }

  return {
    banMoves,
    searchMoves,
    refuseMove: (move: string) => ban(refused, game.moveTree, move),
    refuseReply: ({ parent, move }: MoveTreeNode) =>
      parent !== null && ban(takenBack, parent, move),
    clearBans,
  }
}
