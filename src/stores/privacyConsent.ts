/*
 * Holds the user's consent and three queues that wait on it: callbacks for the consent, callbacks
 * for the closing of the dialog, and promises for the answer. Agreeing serves the first queue and
 * then closes the dialog, which serves the other two. Declining just closes it, so callbacks that
 * wait for consent stay queued for a later agreement.
 */
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { CONSENT_REQUIRED, provideConsent } from '@/services/consent'
import { writeStoredJson } from '@/services/keyValueStorage'

const CONSENT_KEY = 'qvo.privacyConsent'
const CONSENT_VERSION = 2

type Callback = () => void

/** Whether the optional network services may run, and what waits for that. In a browser they always may. */
export const usePrivacyConsentStore = defineStore('privacyConsent', () => {
  const agreed = ref(!CONSENT_REQUIRED)
  const granted = computed(() => agreed.value)
  provideConsent(() => granted.value)
  const basicMode = computed(() => !agreed.value)
  const dialogVisible = ref(basicMode.value)

  let waitingForConsent: Callback[] = []
  let waitingForClose: Callback[] = []
  let waitingForAnswer: ((granted: boolean) => void)[] = []

  function whenGranted(callback: Callback): void {
    if (granted.value) runGuarded(callback)
    else waitingForConsent.push(callback)
  }

  function whenDialogClosed(callback: Callback): void {
    if (dialogVisible.value) waitingForClose.push(callback)
    else runGuarded(callback)
  }

  function requestConsent(): Promise<boolean> {
    if (granted.value) return Promise.resolve(true)
    dialogVisible.value = true
    // Several callers may wait at once; one answer settles them together.
    return new Promise((resolve) => {
      waitingForAnswer.push(resolve)
    })
  }

  function agree(): void {
    // A failed write doesn't undo the answer: consent still holds for as long as the store lives.
    if (!writeStoredJson(CONSENT_KEY, { version: CONSENT_VERSION, at: Date.now() })) {
      console.warn('[privacyConsent] 同意记录写不进存储,本次会话按已同意处理')
    }
    // Set before the callbacks run, so that one which calls whenGranted again is served at once
    // and not queued.
    agreed.value = true
    const callbacks = waitingForConsent
    waitingForConsent = []
    callbacks.forEach(runGuarded)
    closeDialog(true)
  }

  function decline(): void {
    closeDialog(false)
  }

  function closeDialog(answer: boolean): void {
    dialogVisible.value = false
    const answers = waitingForAnswer
    const callbacks = waitingForClose
    // The queues are emptied before anything runs. A callback that opens the dialog again can then
    // queue new ones without losing them.
    waitingForAnswer = []
    waitingForClose = []
    for (const resolve of answers) resolve(answer)
    callbacks.forEach(runGuarded)
  }

  return {
    granted,
    basicMode,
    dialogVisible,
    whenGranted,
    whenDialogClosed,
    requestConsent,
    agree,
    decline,
  }
})

/** One failing callback must not keep the others from running. */
function runGuarded(callback: Callback): void {
  try {
    callback()
  } catch (error) {
    console.warn('[privacyConsent] 回调失败', error)
  }
}
