import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { WECHAT_STATE_KEY, authApi } from '@/services/authApi'

/** Leaves for WeChat, which leads back into the application. */
export async function startWechatLogin(): Promise<void> {
  try {
    const { data: reply } = await authApi.getWechatUrl()
    if (reply.code !== 0 || !reply.data) {
      showFailToast(reply.msg || translate('auth.wechatLinkFailed'))
      return
    }
    sessionStorage.setItem(WECHAT_STATE_KEY, reply.data.state)
    window.location.assign(reply.data.url)
  } catch {
    showFailToast(translate('auth.networkError'))
  }
}
