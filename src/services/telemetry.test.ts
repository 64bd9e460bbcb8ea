// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { Telemetry } from './telemetry'
import { redactErrorText } from './telemetry/redactErrorText'

const sent: { type: string; clientRef: string; ctx: Record<string, unknown> }[] = []

beforeEach(() => {
  setActivePinia(createPinia())
  // Emptied in place because the stub below pushes into this same array. Telemetry's own set of
  // sent keys lives on between tests, so no test may rely on a type, stage and message that
  // another has used.
  sent.length = 0
  vi.stubGlobal('navigator', {
    ...navigator,
    userAgent: 'Mozilla/5.0 Chrome/156',
    // push answers the new length, so the beacon counts as accepted and sendEvent doesn't go on to
    // fetch.
    sendBeacon: (_url: string, body: string) => sent.push(JSON.parse(body)) > 0,
  })
})

it('sends a failure once, under a reference that the user can quote', () => {
  const reference = Telemetry.report('engine_fail', 'spawn', 'no worker')
  expect(Telemetry.report('engine_fail', 'spawn', 'no worker')).toBeNull()
  expect(sent).toMatchObject([{ type: 'engine_fail', clientRef: reference }])
  expect(Telemetry.lastRef.value).toBe(reference)
})

it('counts every recognition and every captcha', () => {
  const run = { attempt: 'a', scene: 'message', mode: 'enforce', result: 'solved', elapsedMs: 5 }
  // Two identical rounds of two reports make four events: recognition skips the duplicate check
  // and reportCaptcha doesn't use it.
  for (const _ of [1, 2]) {
    Telemetry.report('recognition', null, null, { ok: true })
    Telemetry.reportCaptcha('result', run)
  }
  expect(sent).toHaveLength(4)
})

it.each(['Script error.', 'ResizeObserver loop completed', 'x zaloJSV2 is not defined'])(
  'ignores a fault that is not of this page: %s',
  (message) => expect(Telemetry.report('fatal', 'onerror', message)).toBeNull(),
)

it('sends nothing for crawlers', () => {
  vi.stubGlobal('navigator', {
    ...navigator,
    userAgent: 'Mozilla/5.0 (compatible; Examplebot/2.1)',
  })
  // The message is used nowhere else, so the null can't come from the duplicate check.
  expect(Telemetry.report('fatal', 'onerror', 'from a crawler')).toBeNull()
  expect(sent).toEqual([])
})

describe('diagnostics', () => {
  it('lose the oldest output first until they fit, counted in bytes', () => {
    // With the rest of the context these lines take about 1070 bytes but only about 510
    // characters, so counting characters against 1024 would drop nothing.
    const stdout = Array.from({ length: 40 }, (_, line) => `第${line}行：引擎输出`)
    Telemetry.reportDiagnostic('engine_stats', null, 'k', { worker: { stdout }, life: ['start'] })
    const { ctx } = sent[0] ?? { ctx: {} }
    expect(ctx).toMatchObject({ truncated: true, life: ['start'] })
    expect(JSON.stringify(ctx)).toContain('第39行')
    expect(new TextEncoder().encode(JSON.stringify(ctx)).length).toBeLessThanOrEqual(1024)
  })

  it('stay away when even that does not help', () => {
    // 500 characters of three bytes each exceed 1024, and a note isn't among the lists that can be
    // shortened.
    Telemetry.reportDiagnostic('engine_stats', null, 'k', { note: '字'.repeat(500) })
    expect(sent).toEqual([])
  })
})

it('takes positions and the queries of addresses out of error texts', () => {
  const text = 'bad position fen 9/9 w Reason: see https://a.example/x?token=1 now'
  expect(redactErrorText(text)).toBe('bad position [redacted] Reason: see https://a.example/x now')
  // Four bytes hold one of these three-byte characters, not two.
  expect(redactErrorText('棋谱', 4)).toBe('棋')
})
