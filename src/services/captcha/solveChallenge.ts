import type { Challenge } from 'altcha/types'
import { type CaptchaScene, authApi } from '../authApi'
import { HttpError } from '../httpRequest'
import { CaptchaCancelled, CaptchaUnavailable } from './captchaErrors'
import type { CaptchaSolution } from './runCaptcha'

/** For loading the widget, the request and the solving together. */
const TIME_LIMIT_MS = 20_000

/** The widget speaks English by itself; its other languages load with it. */
const WIDGET_LANGUAGES = new Map([
  ['zh-CN', { code: 'zh-cn', load: () => import('altcha/i18n/zh-cn') }],
  ['zh-TW', { code: 'zh-tw', load: () => import('altcha/i18n/zh-tw') }],
  ['vi-VN', { code: 'vi', load: () => import('altcha/i18n/vi') }],
])

export interface ChallengeOptions {
  /** The widget shows itself here while it works. */
  container: HTMLElement
  scene: CaptchaScene
  locale: string
  signal: AbortSignal
}

/** Has the browser do the small piece of work that the server asks for. */
export async function solveChallenge({
  container,
  scene,
  locale,
  signal,
}: ChallengeOptions): Promise<CaptchaSolution> {
  if (!canSolve()) throw new CaptchaUnavailable('unsupported')
  if (signal.aborted) throw new CaptchaCancelled()

  const run = new AbortController()
  let end = (_reason: Error) => {}
  // Not asked from the signal: older browsers don't keep its reason.
  const ended = new Promise<never>((_resolve, reject) => {
    end = (reason) => {
      reject(reason)
      run.abort()
    }
  })
  const timer = setTimeout(() => end(new CaptchaUnavailable('timeout')), TIME_LIMIT_MS)
  const cancel = () => end(new CaptchaCancelled())
  signal.addEventListener('abort', cancel)
  const place = document.createElement('div')
  container.append(place)

  try {
    return await Promise.race([solve(place, scene, locale, run), ended])
  } catch (error) {
    if (error instanceof CaptchaCancelled || error instanceof CaptchaUnavailable) throw error
    throw new CaptchaUnavailable('solve')
  } finally {
    clearTimeout(timer)
    signal.removeEventListener('abort', cancel)
    place.remove()
  }
}

function canSolve(): boolean {
  return Boolean(
    globalThis.crypto?.subtle && typeof Worker === 'function' && globalThis.customElements,
  )
}

async function solve(
  place: HTMLElement,
  scene: CaptchaScene,
  locale: string,
  run: AbortController,
): Promise<CaptchaSolution> {
  const [challenge, language] = await Promise.all([
    fetchChallenge(scene, run.signal),
    loadWidget(locale),
  ])
  if (run.signal.aborted) throw new CaptchaCancelled()

  const widget = document.createElement('altcha-widget')
  place.append(widget)
  // The element takes its configuration only once it has set itself up.
  await new Promise((resolve) => setTimeout(resolve))
  if (run.signal.aborted) throw new CaptchaCancelled()
  await widget.configure({ challenge, language, workers: 1, humanInteractionSignature: false })

  const result = await widget.verify({ controller: run, concurrency: 1 })
  if (!result?.payload) throw new CaptchaUnavailable('solve')
  const time = result.solution?.time
  return { payload: result.payload, solveMs: time === undefined ? undefined : Math.round(time) }
}

/** Answers the widget's name for the language. */
async function loadWidget(locale: string): Promise<string> {
  const language = WIDGET_LANGUAGES.get(locale)
  try {
    await import('altcha')
    await language?.load()
    return language?.code ?? 'en'
  } catch {
    throw new CaptchaUnavailable('load')
  }
}

async function fetchChallenge(scene: CaptchaScene, signal: AbortSignal): Promise<Challenge> {
  const { data: reply } = await authApi.captchaChallenge(scene, signal).catch(explainRefusal)
  if (reply.code !== 0 || !reply.data) throw new CaptchaUnavailable('challenge_rejected')
  return reply.data
}

function explainRefusal(error: unknown): never {
  const status = error instanceof HttpError ? (error.response?.status ?? 500) : 500
  if (status === 429) throw new CaptchaUnavailable('rate_limited')
  throw new CaptchaUnavailable(status < 500 ? 'challenge_rejected' : 'network')
}
