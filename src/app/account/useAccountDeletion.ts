/*
 * Runs the deletion of the user's account from the choice of a verification method to the end of
 * the session. The methods follow from the user's data, and submit turns the current method and
 * entries into a request, or into a message about what is missing. Only a confirmed request with
 * privacy consent goes to the server, and only a reply with code 0 ends the account locally.
 */
import { showFailToast, showSuccessToast } from 'vant'
import { computed, reactive, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { isUnauthorized } from '@/services/httpRequest'
import { type DeleteAccountRequest, usersApi } from '@/services/usersApi'
import { useAuthStore } from '@/stores/auth'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'
import { useAuth } from '@/stores/useAuth'
import { confirmed } from '@/ui/popups/confirmed'
import { type VerificationMethod, deletionRequest, verificationMethods } from './deletionRequest'

/** Verifies the user once more and deletes the account. */
export function useAccountDeletion() {
  const { t } = useI18n()
  const auth = useAuthStore()
  const { user, endAccount } = useAuth()
  const busy = ref(false)
  const picked = ref<VerificationMethod | null>(null)
  const entered = reactive({ code: '', password: '' })

  const methods = computed(() => verificationMethods(user.value))
  // A pick counts only while it is still offered. With "sms" and "password" on offer and nothing
  // picked this gives "sms"; with nothing on offer it gives "confirm".
  const method = computed<VerificationMethod>(
    () =>
      methods.value.find((offered) => offered === picked.value) ?? methods.value[0] ?? 'confirm',
  )

  function pick(choice: VerificationMethod): void {
    // Entries belong to the method they were typed for, so a switch starts with empty fields.
    picked.value = choice
    entered.code = ''
    entered.password = ''
  }

  async function submit(): Promise<void> {
    if (busy.value) return
    // The request is built before the user is asked, so incomplete entries never bring up the
    // confirmation.
    const { request, problem } = deletionRequest(method.value, entered)
    if (!request) {
      showFailToast(t(problem))
      return
    }
    if (!(await isMeant()) || !usePrivacyConsentStore().granted) return
    busy.value = true
    try {
      await deleteAccount(request)
    } catch (error) {
      showFailToast(t(isUnauthorized(error) ? 'shellUi.sessionExpired' : 'auth.networkError'))
    } finally {
      busy.value = false
    }
  }

  function isMeant(): Promise<boolean> {
    return confirmed({
      title: t('privacyUi.account.confirmTitle'),
      message: t('privacyUi.account.confirmMessage'),
      confirmText: t('privacyUi.account.confirmButton'),
      danger: true,
    })
  }

  async function deleteAccount(request: DeleteAccountRequest): Promise<void> {
    const { refreshToken } = auth
    // The refresh token goes along only when there is one; otherwise the field is left out
    // altogether.
    const session = refreshToken ? { refresh_token: refreshToken } : {}
    const { data: reply } = await usersApi.deleteAccount({ ...request, ...session })
    if (reply.code !== 0) {
      showFailToast(reply.msg || t('privacyUi.account.failed'))
      return
    }
    // This has to wait for the server's yes: after a refusal the user stays signed in and can try
    // again.
    endAccount()
    showSuccessToast(t('privacyUi.account.done'))
  }

  return { user, methods, method, entered, busy, pick, submit }
}
