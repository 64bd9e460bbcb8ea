import {
  type CaptchaFallback,
  type CaptchaPolicy,
  type CaptchaProof,
  type CaptchaScene,
  authApi,
} from '../authApi'
import { type ServerReply, errorCodeOf } from '../serverReply'
import type { CaptchaReport } from '../telemetry'
import { CaptchaCancelled, CaptchaUnavailable } from './captchaErrors'

/** Failures of the user's browser or network, which an observing server lets pass. */
const FALLBACKS = ['unsupported', 'load', 'network', 'timeout', 'solve'] as const

type Mode = 'off' | 'observe' | 'enforce' | 'unknown'

export interface CaptchaSolution {
  payload: string
  solveMs?: number
}

export interface CaptchaSteps {
  /** Solves one challenge. */
  verify: () => Promise<CaptchaSolution>
  report: (stage: string, report: CaptchaReport) => void
  /** Ties the reports of this run to the request that carries its proof. */
  attempt: string
}

export function newCaptchaAttempt(): string {
  return Date.now().toString(36) + Math.random().toString(36).slice(2, 12)
}

export function isCaptchaRequired(reply: ServerReply): boolean {
  return errorCodeOf(reply) === 'captcha_required'
}

/** Brings the proof that the server wants to see with the next request; null when it wants none. */
export async function runCaptcha(
  scene: CaptchaScene,
  { verify, report, attempt }: CaptchaSteps,
): Promise<CaptchaProof> {
  const startedAt = performance.now()
  let mode: Mode = 'unknown'

  function tell(stage: string, result: string, extra: Partial<CaptchaReport> = {}): void {
    const elapsedMs = Math.round(performance.now() - startedAt)
    try {
      report(stage, { attempt, scene, mode, result, elapsedMs, ...extra })
    } catch {
      // A report that fails is no reason to keep the user out.
    }
  }

  tell('start', 'started')
  try {
    const policy = await fetchPolicy()
    mode = modeOf(policy)
    if (mode === 'off') {
      tell('result', 'disabled')
      return null
    }
    if (mode === 'unknown' || policy.provider !== 'altcha') {
      throw new CaptchaUnavailable('configuration')
    }
    const { payload, solveMs } = await verify()
    tell('result', 'solved', { solveMs })
    return { payload, solveMs, attempt }
  } catch (error) {
    const fallback = mode === 'observe' ? fallbackOf(error) : undefined
    if (fallback) {
      tell('result', 'fallback_requested', { reason: fallback })
      return { fallback, attempt }
    }
    tell('result', 'failed', { reason: reasonOf(error) })
    throw error
  }
}

async function fetchPolicy(): Promise<CaptchaPolicy> {
  const { data: reply } = await authApi.captchaConfig()
  if (reply.code !== 0 || !reply.data) throw new CaptchaUnavailable('configuration')
  return reply.data
}

function modeOf({ mode }: CaptchaPolicy): Mode {
  return mode === 'off' || mode === 'observe' || mode === 'enforce' ? mode : 'unknown'
}

function fallbackOf(error: unknown): CaptchaFallback | undefined {
  if (!(error instanceof CaptchaUnavailable)) return undefined
  return FALLBACKS.find((reason) => reason === error.reason)
}

function reasonOf(error: unknown): string {
  if (error instanceof CaptchaCancelled) return 'cancelled'
  return error instanceof CaptchaUnavailable ? error.reason : 'network'
}
