import { closeToast, showLoadingToast, showSuccessToast, showToast } from 'vant'
import type { Router } from 'vue-router'
import { translate } from '@/locales'
import { WECHAT_STATE_KEY } from '@/services/authApi'
import { takeLoginOrigin } from '@/services/loginPage'
import { useAuth } from '@/stores/useAuth'

/** Completes the login when this page was opened as the return from WeChat. */
export async function finishWechatLogin(router: Router): Promise<void> {
  // The start of the page sets the language after this call, and the texts below need it.
  await Promise.resolve()
  const query = new URLSearchParams(window.location.search)
  const code = query.get('code')
  if (!code) return

  const expected = readState()
  if (!expected || expected !== query.get('state')) {
    dropQuery()
    showToast(translate('shellUi.wechat.stateInvalid'))
    return
  }
  sessionStorage.removeItem(WECHAT_STATE_KEY)
  dropQuery()
  if (await login(code)) await goOn(router)
}

/** Where the login came in between. */
async function goOn(router: Router): Promise<void> {
  const { redirect, pendingAction } = takeLoginOrigin() ?? {}
  if (!redirect) return
  // The first screen's address would take the place of this one.
  await router.isReady()
  const { path, query } = router.resolve(redirect)
  await router.replace({ path, query: { ...query, pendingAction } })
}

async function login(code: string): Promise<boolean> {
  showLoadingToast({
    message: translate('shellUi.wechat.loggingIn'),
    forbidClick: true,
    duration: 0,
  })
  try {
    const reply = await useAuth().loginWechat(code)
    closeToast()
    if (reply.code === 0) showSuccessToast(translate('auth.loginSuccess'))
    else showToast(reply.msg || translate('shellUi.wechat.failed'))
    return reply.code === 0
  } catch {
    closeToast()
    showToast(translate('shellUi.wechat.failedRetry'))
    return false
  }
}

function readState(): string | null {
  try {
    return sessionStorage.getItem(WECHAT_STATE_KEY)
  } catch {
    return null
  }
}

/** A reload must not use the code again. The router's own note in the history entry stays. */
function dropQuery(): void {
  const { pathname, hash } = window.location
  window.history.replaceState(window.history.state, '', pathname + hash)
}
