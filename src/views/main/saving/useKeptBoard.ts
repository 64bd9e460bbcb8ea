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

export type KeptBoard = ReturnType<typeof useKeptBoard>

/** Keeps the game on the board for the next visit, and sees to it that no other tab takes its place. */
export function useKeptBoard(isAtStake: () => boolean, flushLocalSave: () => void) {
  const auth = useAuthStore()
  onMounted(() => {
    window.addEventListener('pagehide', leave)
    window.addEventListener('pageshow', stayWithBoard)
    window.addEventListener('storage', followOtherTabs)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', leave)
    window.removeEventListener('pageshow', stayWithBoard)
    window.removeEventListener('storage', followOtherTabs)
  })

  /** Tabs with the same game answer, and must know its last moves by then: they would write over them. */
  function leave(): void {
    flushLocalSave()
    leaveBoard()
  }

  function followOtherTabs(event: StorageEvent): void {
    if (concernsBoard(event)) stayWithBoard()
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
