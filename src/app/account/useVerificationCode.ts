/*
 * Sends verification codes to a phone or an email address and holds the button back afterwards. A
 * send first obtains a captcha proof, then asks the server, and starts the countdown only when the
 * server accepts. Sending and countdown together make up the blocked state, which both the button
 * and send itself go by.
 */
import { showFailToast, showToast } from 'vant'
import { computed, onBeforeUnmount, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { AccountKind } from '@/core/accountRules'
import { authApi } from '@/services/authApi'
import type { ProvePerson } from './useCaptcha'

const SECONDS_BETWEEN_CODES = 60

/** Sends a verification code, and then none for a minute. */
export function useVerificationCode(provePerson: ProvePerson) {
  const { t } = useI18n()
  const sending = ref(false)
  const countdown = ref(0)
  /** The last address that got a code. */
  const sentTo = ref('')
  const blocked = computed(() => sending.value || countdown.value > 0)
  const label = computed(() => (countdown.value > 0 ? `${countdown.value}s` : t('auth.sendCode')))
  let timer: ReturnType<typeof setInterval> | undefined

  async function send(kind: AccountKind, address: string): Promise<void> {
    if (blocked.value) return
    // Set before the captcha, so that a second tap during the challenge is ignored. The finally
    // block releases it on every way out, including a failed proof.
    sending.value = true
    try {
      const proof = await provePerson('message')
      if (proof === 'failed') return
      const request = kind === 'phone' ? authApi.sendPhoneCode : authApi.sendEmailCode
      const { data: reply } = await request(address, proof)
      if (reply.code === 0) {
        showToast(t('auth.codeSent'))
        sentTo.value = address
        // A refused or failed request starts no countdown, so the user may try again right away.
        startCountdown()
      } else {
        showFailToast(reply.msg || t('auth.sendFailed'))
      }
    } catch {
      showFailToast(t('auth.networkError'))
    } finally {
      sending.value = false
    }
  }

  function startCountdown(): void {
    // The end is fixed once and each tick measures the distance to it. With 14.8 seconds left it
    // shows 15, and rounding up keeps the button blocked until the full minute is over.
    const enabledAt = Date.now() + SECONDS_BETWEEN_CODES * 1000
    countdown.value = SECONDS_BETWEEN_CODES
    clearInterval(timer)
    timer = setInterval(() => {
      // By the clock: pages in the background get their ticks late.
      countdown.value = Math.max(0, Math.ceil((enabledAt - Date.now()) / 1000))
      if (countdown.value === 0) clearInterval(timer)
    }, 1000)
  }

  onBeforeUnmount(() => clearInterval(timer))

  return { label, blocked, sentTo, send }
}
