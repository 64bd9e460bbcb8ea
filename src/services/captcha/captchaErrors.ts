export type CaptchaFailure =
  | 'configuration'
  | 'unsupported'
  | 'load'
  | 'rate_limited'
  | 'challenge_rejected'
  | 'network'
  | 'timeout'
  | 'solve'

/** The user, or a newer run, ended it. Nobody needs to be told. */
export class CaptchaCancelled extends Error {
  override readonly name = 'CaptchaCancelled'

  constructor() {
    super('captcha cancelled')
  }
}

export class CaptchaUnavailable extends Error {
  override readonly name = 'CaptchaUnavailable'

  constructor(readonly reason: CaptchaFailure) {
    super(`captcha unavailable: ${reason}`)
  }
}
