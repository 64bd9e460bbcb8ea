/*
 * Takes the login form from the tap on its button to the page the user came from. submit checks
 * the account and the entries, request picks the call that fits mode, type and kind of account,
 * and finish deals with the server's reply. A successful login is stored before the page moves on,
 * either to the profile setup or back to the origin. The submitting flag spans all of this and
 * turns further taps away.
 */
import { showFailToast, showToast } from 'vant'
import { ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRoute, useRouter } from 'vue-router'
import { type AccountKind, isNickname } from '@/core/accountRules'
import { isCaptchaRequired } from '@/services/captcha/runCaptcha'
import type { ServerReply } from '@/services/serverReply'
import { useAuthStore } from '@/stores/auth'
import { useAuth } from '@/stores/useAuth'
import type { ProvePerson } from '../account/useCaptcha'
import { loginOrigin, returnToOrigin } from './afterLogin'
import { checkAccount, formProblem } from './loginForm'
import { useLoginForm } from './useLoginForm'

/** Signing in and up with what the form holds, and the way on from there. */
export function useLogin(provePerson: ProvePerson) {
  const { t } = useI18n()
  const route = useRoute()
  const router = useRouter()
  const auth = useAuth()
  const { form, forget } = useLoginForm()
  const submitting = ref(false)
  // A counter rather than a flag, so that a second refusal in a row is a change as well.
  const nicknameRefusals = ref(0)

  async function submit(): Promise<void> {
    if (submitting.value) return
    const checked = checkAccount(form)
    // An unusable account is reported first; the other entries are looked at only once its kind is
    // known.
    const problem = checked.kind ? formProblem(form) : checked.problem
    if (!checked.kind || problem) {
      showFailToast(t(problem ?? 'auth.accountInvalid'))
      return
    }
    // The rule stands by its field.
    if (form.mode === 'register' && form.nickname.trim() && !isNickname(form.nickname)) {
      // An empty nickname is allowed, so only one that was typed and breaks the rule gets here.
      nicknameRefusals.value += 1
      return
    }
    submitting.value = true
    try {
      const reply = await request(checked.kind, checked.account)
      // "failed" needs no message here, because the captcha has dealt with that itself. Awaiting
      // finish keeps the form locked until the navigation is through.
      if (reply !== 'failed') await finish(reply)
    } catch {
      showFailToast(t('auth.networkError'))
    } finally {
      submitting.value = false
    }
  }

  function request(kind: AccountKind, account: string): Promise<ServerReply | 'failed'> {
    const { code, password, nickname } = form
    const isPhone = kind === 'phone'
    // Registering comes before the look at the type, since it sends code and password together
    // whatever the type says.
    if (form.mode === 'register') {
      const register = isPhone ? auth.registerPhone : auth.registerEmail
      return register(account, code, password, nickname)
    }
    if (form.type === 'password') return loginWithPassword(kind, account)
    return isPhone ? auth.loginPhone(account, code) : auth.loginEmailCode(account, code)
  }

  /** The server may ask for a proof of work after all; the second answer is final. */
  async function loginWithPassword(
    kind: AccountKind,
    account: string,
  ): Promise<ServerReply | 'failed'> {
    const login = kind === 'phone' ? auth.loginPhonePassword : auth.loginEmailPassword
    // The first try carries no proof, so most users need not see a challenge unless the server
    // asks for one.
    const reply = await login(account, form.password, null)
    if (reply.code === 0 || !isCaptchaRequired(reply)) return reply

    const proof = await provePerson('account')
    // The same account and password go out again with the proof. Without a proof there is no
    // second request.
    return proof === 'failed' ? proof : login(account, form.password, proof)
  }

  async function finish(reply: ServerReply): Promise<void> {
    if (reply.code !== 0) {
      showFailToast(reply.msg || t('auth.opFailed'))
      return
    }
    // The application is another page: it learns of the login by the browser's storage alone.
    if (!useAuthStore().persist()) {
      showFailToast(t('auth.opFailed'))
      return
    }
    // Reached only after the login is stored, so a failure above leaves the form as it was.
    forget()
    showToast(t(form.mode === 'login' ? 'auth.loginSuccess' : 'auth.registerSuccess'))
    if (auth.needsSetup.value) {
      // The origin travels along in the query, so that the setup screen can still lead back:
      // redirect=/records stays as it is. Replacing keeps the login screen out of the history.
      await router.replace({ path: '/setup-profile', query: { ...loginOrigin(route.query) } })
    } else {
      await returnToOrigin(route.query)
    }
  }

  return { form, submitting, nicknameRefusals, submit }
}
