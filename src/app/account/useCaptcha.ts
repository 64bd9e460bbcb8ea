/*
 * Turns a captcha challenge into a proof that a request can carry. The returned function starts a
 * new attempt for each call, lets the screen's popup solve it, and answers "failed" in place of
 * throwing, so callers need only compare the result.
 */
import { showFailToast } from 'vant'
import type { Ref } from 'vue'
import { useI18n } from 'vue-i18n'
import type { CaptchaProof, CaptchaScene } from '@/services/authApi'
import { CaptchaCancelled, CaptchaUnavailable } from '@/services/captcha/captchaErrors'
import { type CaptchaSolution, newCaptchaAttempt, runCaptcha } from '@/services/captcha/runCaptcha'
import { Telemetry } from '@/services/telemetry'

/** The popup that the screen carries for challenges. */
export interface CaptchaPopup {
  verify(scene: CaptchaScene, options: { language: string }): Promise<CaptchaSolution>
}

/** Answers "failed" when the request must not go out; the user then knows why. */
export type ProvePerson = (scene: CaptchaScene) => Promise<CaptchaProof | 'failed'>

export function useCaptcha(popup: Readonly<Ref<CaptchaPopup | null>>): ProvePerson {
  const { t, locale } = useI18n()

  async function verify(scene: CaptchaScene): Promise<CaptchaSolution> {
    // The popup is a ref that is null while the screen has none mounted. Throwing here leads to
    // the "unavailable" message below.
    if (!popup.value) throw new CaptchaUnavailable('solve')
    return popup.value.verify(scene, { language: locale.value })
  }

  return async (scene) => {
    try {
      // The await matters: without it a rejection would pass by this catch and reach the caller.
      return await runCaptcha(scene, {
        verify: () => verify(scene),
        report: Telemetry.reportCaptcha,
        attempt: newCaptchaAttempt(),
      })
    } catch (error) {
      // Users who cancelled know why nothing happened, so they get no message, but the answer is
      // "failed" all the same.
      if (!(error instanceof CaptchaCancelled)) {
        const unavailable = error instanceof CaptchaUnavailable
        showFailToast(t(unavailable ? 'auth.captchaUnavailable' : 'auth.networkError'))
      }
      return 'failed'
    }
  }
}
