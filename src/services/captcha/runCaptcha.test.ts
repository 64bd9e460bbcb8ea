/*
 * Checks runCaptcha against a stubbed policy request; solving and reporting are passed in as plain
 * functions, so neither the widget nor a server takes part. `policy` has to come before `run`,
 * because runCaptcha asks for the mode first. `run` then gives back the outcome, or the error in
 * its place, together with the last report.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { authApi } from '../authApi'
import { CaptchaCancelled, CaptchaUnavailable } from './captchaErrors'
import { runCaptcha } from './runCaptcha'

const solved = { payload: 'p', solveMs: 12 }

function policy(mode: string, provider = 'altcha') {
  const data = { code: 0, msg: '', data: { mode, provider } }
  vi.spyOn(authApi, 'captchaConfig').mockResolvedValue({ status: 200, data })
}

/** Runs it once; answers what came out and how it was reported. */
async function run(verify: () => Promise<typeof solved>) {
  const report = vi.fn()
  const outcome = await runCaptcha('message', { verify, report, attempt: 'a' }).catch(
    (error: unknown) => error,
  )
  // The first report only says "started"; the last one holds the result, as the second argument
  // after the stage.
  return { outcome, last: report.mock.lastCall?.[1] }
}

beforeEach(() => vi.restoreAllMocks())

it('asks nothing of the user while the server wants no proof', async () => {
  policy('off')
  const verify = vi.fn()
  expect(await run(verify)).toMatchObject({ outcome: null, last: { result: 'disabled' } })
  expect(verify).not.toHaveBeenCalled()
})

it('hands on the proof with the id of its run', async () => {
  policy('enforce')
  const { outcome, last } = await run(async () => solved)
  expect(outcome).toEqual({ ...solved, attempt: 'a' })
  expect(last).toMatchObject({ result: 'solved', mode: 'enforce', solveMs: 12 })
})

// Only "observe" turns a failure into a fallback, and only for the reasons in FALLBACKS: a timeout
// passes, "rate_limited" doesn't. The unknown mode "sometimes" ends before `verify` is called, so
// the reason is "configuration" and not "network".
it.each([
  ['observe', new CaptchaUnavailable('timeout'), 'fallback_requested', 'timeout'],
  ['observe', new CaptchaUnavailable('rate_limited'), 'failed', 'rate_limited'],
  ['observe', new CaptchaCancelled(), 'failed', 'cancelled'],
  ['enforce', new CaptchaUnavailable('timeout'), 'failed', 'timeout'],
  ['enforce', new Error('lost'), 'failed', 'network'],
  ['sometimes', new Error('never asked'), 'failed', 'configuration'],
])('in mode "%s", after %s: %s', async (mode, error, result, reason) => {
  policy(mode)
  const { outcome, last } = await run(() => Promise.reject(error))
  expect(last).toMatchObject({ result, reason })
  if (result === 'failed') expect(outcome).toBeInstanceOf(Error)
  else expect(outcome).toEqual({ fallback: reason, attempt: 'a' })
})
