import { onMounted, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { closeTopPopup } from '@/services/closeTopPopup'
import { clearStartPage } from '@/services/firstScreen'
import { holdGamesOf } from '@/services/keptBoards'
import { useAuthStore } from '@/stores/auth'
import type { AroundBoard } from './aroundBoard'
import { useBoardView } from './boardArea/useBoardView'
import { type BoardTarget, boardTarget } from './game/boardAddress'
import { type FirstBoard as OpenedBoard, openFirstBoard } from './game/openFirstBoard'
import { useGameState } from './game/useGameState'
import { useMoves } from './game/useMoves'
import { useNavigation } from './game/useNavigation'
import { useFirstMoves } from './saving/useFirstMoves'
import { useLastKept } from './saving/useLastKept'
import { useBoardKeys } from './useBoardKeys'
import { useScreenLayout } from './useScreenLayout'

export type FirstBoard = ReturnType<typeof useFirstBoard>

/**
 * The game and its board, on which moves can be played: all that the first frame needs. Keep out of here what can come
 * a moment later with `AnalysisScreen.vue`.
 */
export function useFirstBoard() {
  const target = boardTarget(useRoute())
  const state = useGameState()
  const { user, signedOut, deleted } = useAuthStore()
  holdGamesOf(deleted)
  const opened = openFirstBoard(state, target, { id: user?.id, deleted, signedOut })
  const openedRevision = state.revision.value
  const lastKept = useLastKept(state, opened.boardBaseline)

  const board = useBoardView(state)
  const moves = useMoves({ state, playMoveSounds: board.playMoveSounds })
  /** Everything around the board can come. */
  const isStanding = ref(false)
  /** Another game is wanted in its place, so that nobody should begin with this one. */
  const isPassing = !isWanted(target, opened)
  onMounted(async () => {
    if (isPassing) clearStartPage()
    else await board.firstFrame()
    isStanding.value = true
  })
  const around = shallowRef<AroundBoard | null>(null)
  const layout = useScreenLayout(board.boardVisible, around, isPassing && !opened.isAtStake)
  const hasGoneOn = () => state.revision.value !== openedRevision
  // The address names what the game began with. A reload would begin there again.
  if (target.kind === 'position' && !opened.isAtStake) {
    const router = useRouter()
    const leaveAddress = () => void (around.value ?? router.replace('/'))
    watch(state.revision, leaveAddress, { once: true })
  }
  useBoardKeys({
    gotoMove: useNavigation({ state, playMoveSounds: board.playMoveSounds }).gotoMove,
    escape: closeTopPopup,
    // What comes around the board has keys of its own.
    isBlocked: () => isPassing || around.value !== null,
  })
  useFirstMoves({ state, opened, lastKept, hasGoneOn, isFollowed: () => around.value !== null })

  /** For events on their way down to whatever they meant. */
  function blockInput(event: Event): void {
    if (around.value) {
      around.value.blockInput(event)
    } else if (isPassing) {
      event.preventDefault()
      event.stopPropagation()
    }
  }

  return {
    target,
    state,
    opened,
    lastKept,
    board,
    moves,
    layout,
    isStanding,
    around,
    blockInput,
    /** Answers whether moves were played since. */
    hasGoneOn,
  }
}

/** Whether the address is content with the game that the visit begins with. */
function isWanted(target: BoardTarget, { record }: OpenedBoard): boolean {
  if (target.kind !== 'record') return target.kind !== 'shared'
  const { recordId, path } = target.spec
  return recordId !== null && recordId === record?.id && !path
}
