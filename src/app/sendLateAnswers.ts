import { watch } from 'vue'
import { waitingAnswers } from '@/analysis/study/waitingAnswers'
import { useAuthStore } from '@/stores/auth'
import { useNetStore } from '@/stores/net'

/**
 * Who practised without a connection may have left the practice before it came back. Another device
 * would ask the same cards again.
 */
export function sendLateAnswers(): void {
  const auth = useAuthStore()
  const net = useNetStore()
  watch(
    () => (net.online ? auth.user?.id : undefined),
    async (userId) => {
      if (!userId || waitingAnswers(userId).length === 0) return
      const { sendWaitingAnswers } = await import('@/analysis/study/answerReports')
      // What doesn't get through waits on.
      if (!(await sendWaitingAnswers().catch(() => false))) return
      const { useLibraryStore } = await import('@/stores/library')
      // It lists how many cards are due.
      await useLibraryStore().catchUp()
    },
    { immediate: true },
  )
}
