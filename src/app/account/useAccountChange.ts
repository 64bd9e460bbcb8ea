import { showFailToast, showSuccessToast } from 'vant'
import { ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { type HttpResponse, isUnauthorized } from '@/services/httpRequest'
import type { ServerReply } from '@/services/serverReply'
import { useAuth } from '@/stores/useAuth'

/** Keys of the texts that say how a change went. */
interface Outcome {
  done: string
  failed: string
}

/** Sends one change of the user's account and says how it went. Answers whether it is done. */
export function useAccountChange({ done, failed }: Outcome) {
  const { t } = useI18n()
  const { refreshUser } = useAuth()
  const busy = ref(false)

  async function change(request: () => Promise<HttpResponse<ServerReply>>): Promise<boolean> {
    if (busy.value) return false
    busy.value = true
    try {
      const { data: reply } = await request()
      if (reply.code !== 0) {
        showFailToast(reply.msg || t(failed))
        return false
      }
      showSuccessToast(t(done))
      void refreshUser()
      return true
    } catch (error) {
      showFailToast(t(isUnauthorized(error) ? 'shellUi.sessionExpired' : 'profile.networkError'))
      return false
    } finally {
      busy.value = false
    }
  }

  return { busy, change }
}
