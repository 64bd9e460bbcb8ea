import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { authApi } from '@/services/authApi'

/** The application compares it with what comes back, so that nobody can sign the user in as somebody else. */
const STATE_KEY = 'wechat_oauth_state'

/** Leaves for WeChat, which leads back into the application. */
export async function startWechatLogin(): Promise<void> {
  try {
    const { data: reply } = await authApi.getWechatUrl()
    if (reply.code !== 0 || !reply.data) {
      showFailToast(reply.msg || translate('auth.wechatLinkFailed'))
      return
    }
    sessionStorage.setItem(STATE_KEY, reply.data.state)
    window.location.assign(reply.data.url)
  } catch {
    showFailToast(translate('auth.networkError'))
  }
}
