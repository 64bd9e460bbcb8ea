import { watch } from 'vue'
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
      if (!userId) return
      const { sendWaitingAnswers } = await import('@/analysis/study/answerReports')
      // What doesn't get through waits on.
      await sendWaitingAnswers().catch(() => {})
    },
    { immediate: true },
  )
}
