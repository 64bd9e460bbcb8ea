/** Set for builds that must ask before they use the network; a browser build never asks. */
export const CONSENT_REQUIRED: boolean = import.meta.env.VITE_CONSENT_REQUIRED === 'true'

const CONSENT_ERROR_CODE = 'ERR_CONSENT_REQUIRED'

let answer = () => !CONSENT_REQUIRED

/** Takes what answers for the user. Until then the build does. */
export function provideConsent(isGranted: () => boolean): void {
  answer = isGranted
}

/** Whether the server may be asked. */
export function isConsentGranted(): boolean {
  return answer()
}

/** Whether telemetry may leave the page. */
export function telemetryConsentGate(): boolean {
  return answer()
}

/** A request that wasn't sent because the user hasn't allowed the online features. */
export class ConsentRequiredError extends Error {
  override readonly name = 'ConsentRequiredError'
  readonly code = CONSENT_ERROR_CODE

  constructor() {
    super('privacy consent required')
  }
}

export function isConsentRequiredError(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === CONSENT_ERROR_CODE
}
