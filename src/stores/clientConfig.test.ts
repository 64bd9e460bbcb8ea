// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { shouldOfferOptionalUpdate } from '@/services/clientConfig'
import { useClientConfigStore } from './clientConfig'

beforeEach(() => {
  // The store reads dismissed notices when it is created, so leftovers have to go before a test
  // first uses it.
  localStorage.clear()
  setActivePinia(createPinia())
})

it('leaves every feature on until the server says otherwise', () => {
  const config = useClientConfigStore()
  expect(config).toMatchObject({ updateRequired: false, update: null, notice: null })
  expect(config.features).toEqual({ play_vs_engine: true, chessdb: true, ota: true })
  // A feature that the server doesn't mention keeps its default.
  config.fresh = { features: { chessdb: false } }
  expect(config.features).toEqual({ play_vs_engine: true, chessdb: false, ota: true })
})

it('never forces an update that only an earlier run knew of', () => {
  const config = useClientConfigStore()
  // A stored `required` counts as `none`; the same status locks the application once it arrives in
  // `fresh`.
  config.cached = { update: { status: 'required' } }
  expect([config.updateRequired, config.update?.status]).toEqual([false, 'none'])
  config.fresh = { update: { status: 'required' } }
  expect(config.updateRequired).toBe(true)
})

it('forgets the oldest of more than twenty dismissed notices', () => {
  const config = useClientConfigStore()
  // This dismisses 21 notices, `n0` to `n20`. The last 20 are kept, so `n0` drops out and `n1` is
  // the oldest left.
  for (let id = 0; id <= 20; id++) config.dismissNotice(`n${id}`)
  config.fresh = { notice: { id: 'n1' } }
  expect(config.notice).toBeNull()
  config.fresh = { notice: { id: 'n0' } }
  expect(config.notice).toMatchObject({ id: 'n0' })
  // `n0` is no longer among the dismissed ones, so only the past end date hides it here.
  config.fresh = { notice: { id: 'n0', until: '2020-01-01' } }
  expect(config.notice).toBeNull()
})

const DAY = 24 * 60 * 60 * 1000
// Declining build 120 silences it for a while: 2 days later it stays quiet, 4 days later it is
// offered again. Having declined 119 doesn't hold back 120, even at once.
it.each([
  [120, 2 * DAY, false],
  [120, 4 * DAY, true],
  [119, 0, true],
])('after build %i was declined %i ms ago, offers build 120: %s', (build, ago, offered) => {
  const config = { update: { status: 'optional', latest_build: 120 } } as const
  // Day 10 is passed in as the present, so no clock is needed: 4 days ago gives `at` as day 6.
  expect(shouldOfferOptionalUpdate(config, { build, at: 10 * DAY - ago }, 10 * DAY)).toBe(offered)
})
