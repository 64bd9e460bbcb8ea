/*
 * Fetches the WeChat sign-in address from the server, keeps what the way back needs, and then
 * leaves the page.
 */
import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { WECHAT_STATE_KEY, authApi } from '@/services/authApi'
import { keepLoginOrigin } from '@/services/loginPage'
import type { LoginOrigin } from './afterLogin'

/** Leaves for WeChat, which leads back into the application. */
export async function startWechatLogin(origin: LoginOrigin): Promise<void> {
  try {
    const { data: reply } = await authApi.getWechatUrl()
    // An answered request can still be a refusal, so a code other than 0 or missing data ends here
    // with a toast.
    if (reply.code !== 0 || !reply.data) {
      showFailToast(reply.msg || translate('auth.wechatLinkFailed'))
      return
    }
    // State and origin are kept before assign, because leaving ends this page and its memory.
    sessionStorage.setItem(WECHAT_STATE_KEY, reply.data.state)
    keepLoginOrigin(origin)
    window.location.assign(reply.data.url)
  } catch {
    showFailToast(translate('auth.networkError'))
  }
}
