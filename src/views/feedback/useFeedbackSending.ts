/*
 * Checks a message, asks for consent and posts it, telling the user the outcome in a toast. send()
 * goes from the cheapest check to the request and answers true only when the server replies with
 * code 0. Meanwhile a timer probes for the network as long as it counts as offline, and it stops
 * with the scope that called this.
 */
import { showFailToast, showSuccessToast } from 'vant'
import { computed, onScopeDispose, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { feedbackApi } from '@/services/feedbackApi'
import { HttpError } from '@/services/httpRequest'
import { isServerReply } from '@/services/serverReply'
import { useNetStore } from '@/stores/net'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'
import {
  FEEDBACK_LIMITS,
  type FeedbackMessage,
  buildFeedbackForm,
  feedbackProblem,
} from './feedbackMessage'

const PROBE_INTERVAL_MS = 5000

/** Sends a message, or says why it can't be sent. */
export function useFeedbackSending() {
  const { t } = useI18n()
  const net = useNetStore()
  const consent = usePrivacyConsentStore()
  const isSending = ref(false)
  /** Without the user's consent nobody looks for the network, so it counts as missing. */
  const isOffline = computed(() => !net.online && !consent.basicMode)
  // By itself, the network is looked for ever more seldom, and somebody waits here.
  const lookForNetwork = () => isOffline.value && void net.probeNow()
  const timer = setInterval(lookForNetwork, PROBE_INTERVAL_MS)
  lookForNetwork()
  onScopeDispose(() => clearInterval(timer))

  /** Answers whether the message has arrived. */
  async function send(message: FeedbackMessage): Promise<boolean> {
    const problem = feedbackProblem(message)
    if (problem) {
      showFailToast(t(problem, FEEDBACK_LIMITS))
      return false
    }
    // In basic mode isOffline is false, so the message gets past this point to the request for
    // consent.
    if (isOffline.value) {
      showFailToast(t('feedback.offline'))
      return false
    }
    // isSending is read after the wait, since another send may have started while the user was
    // being asked. Nothing waits between this check and post() setting the flag, so two calls
    // can't both pass.
    if (!(await consent.requestConsent()) || isSending.value) return false
    return post(buildFeedbackForm(message))
  }

  async function post(form: FormData): Promise<boolean> {
    isSending.value = true
    try {
      const { data: reply } = await feedbackApi.send(form)
      // A request can succeed while the server turns the message down; its own words are shown if
      // it has some.
      if (reply.code !== 0) {
        showFailToast(reply.msg || t('feedback.failed'))
        return false
      }
      showSuccessToast(t('feedback.success'))
      return true
    } catch (error) {
      showFailToast(failureWords(error))
      return false
    } finally {
      isSending.value = false
    }
  }

  function failureWords(error: unknown): string {
    // An error without a response is put down to the network. With one, the server's message is
    // used, or the general failure text if that is missing or empty.
    const response = error instanceof HttpError ? error.response : null
    if (!response) return t('feedback.networkFailed')
    return (isServerReply(response.data) && response.data.msg) || t('feedback.failed')
  }

  return { isSending, isOffline, send }
}
