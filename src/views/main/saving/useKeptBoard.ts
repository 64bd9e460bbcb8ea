import { onBeforeUnmount, onMounted } from 'vue'
import {
  concernsBoard,
  dropBoard,
  keepBoard,
  leaveBoard,
  leaveBoardBehind,
  stayWithBoard,
} from '@/services/keptBoards'
import { useAuthStore } from '@/stores/auth'

/** Another tab changes several texts in a row. An answer in between would undo what comes after it. */
const ANSWER_DELAY_MS = 50

export type KeptBoard = ReturnType<typeof useKeptBoard>

/** Keeps the game on the board for the next visit, and sees to it that no other tab takes its place. */
export function useKeptBoard(isAtStake: () => boolean, flushLocalSave: () => void) {
  const auth = useAuthStore()
  let answerTimer: ReturnType<typeof setTimeout> | undefined
  onMounted(() => {
    window.addEventListener('pagehide', leave)
    window.addEventListener('pageshow', stayWithBoard)
    window.addEventListener('storage', followOtherTabs)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', leave)
    window.removeEventListener('pageshow', stayWithBoard)
    window.removeEventListener('storage', followOtherTabs)
    clearTimeout(answerTimer)
  })

  /** Tabs with the same game answer, and must know its last moves by then: they would write over them. */
  function leave(): void {
    flushLocalSave()
    leaveBoard()
  }

  function followOtherTabs(event: StorageEvent): void {
    if (!concernsBoard(event)) return
    clearTimeout(answerTimer)
    answerTimer = setTimeout(stayWithBoard, ANSWER_DELAY_MS)
  }

  /** Answers whether the device has the texts. */
  function keep(texts: Parameters<typeof keepBoard>[0]): boolean {
    return keepBoard(texts, isAtStake())
  }

  return {
    keep,
    leaveBoardBehind,
    dropBoard: () => dropBoard({ id: auth.user?.id, deleted: auth.deleted }),
  }
}
