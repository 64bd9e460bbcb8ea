// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { tierOf } from './deviceTier'
import { clampHash, clampThreads, engineLimits } from './engineLimits'
import { getSingleWasmType } from './engineVariant'
import { memoryCandidates } from './memoryPlan'

/**
 * One text serves for a tablet and for a desktop machine, as only the touch points tell them
 * apart: 5 gives "ios", 0 gives "default".
 */
const IPAD = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15'

// An override left in either storage would force the build in the next test, and a stubbed Worker
// or core count would change its answer too.
afterEach(() => {
  sessionStorage.clear()
  localStorage.clear()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0)', 'iPhone', 5, 'ios'],
  [IPAD, 'MacIntel', 5, 'ios'],
  [IPAD, 'MacIntel', 0, 'default'],
  ['Mozilla/5.0 (Linux; Android 14)', 'Linux armv8l', 5, 'android'],
  ['Mozilla/5.0 (Phone; OpenHarmony 5.0)', '', 5, 'android'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'Linux x86_64', 0, 'default'],
])('puts "%s" on %s with %d touch points into the tier %4$s', (agent, name, touch, tier) => {
  expect(tierOf(agent, name, touch)).toBe(tier)
})

// Equal sizes appear once. For "single" on iOS the start is 224/512; the next size, 282/512, may
// not start above 224, so it becomes 224/512 again and is dropped, which leaves three.
it.each([
  ['multi_simd', 'ios', 4, 128, ['408/512', '282/512', '256/256', '96/256']],
  ['multi', 'android', 8, 512, ['512/1024', '282/512', '256/256', '96/256']],
  ['multi', 'default', 8, 512, ['512/2048', '282/512', '256/256', '96/256']],
  ['single', 'ios', 1, 128, ['224/512', '224/256', '96/256']],
  ['single_simd', 'default', 1, 256, ['224/2048', '224/512', '224/256', '96/256']],
] as const)('keeps %s on %s within its limits', (variant, tier, maxThreads, maxHash, sizes) => {
  // Eight cores are more than the iOS cap of 4, so the cap shows; the tiers without a cap get all
  // 8.
  vi.spyOn(navigator, 'hardwareConcurrency', 'get').mockReturnValue(8)
  const limits = engineLimits(variant, { tier })
  expect(limits).toMatchObject({ maxThreads, maxHash })
  expect(memoryCandidates(limits).candidates.map(({ key }) => key)).toEqual(sizes)
  // Text that is no number gives the default of 16, while 8 stays, since a small request isn't
  // raised to the default.
  expect([clampHash('many', limits), clampHash(8, limits), clampHash(9999, limits)]).toEqual([
    16,
    8,
    maxHash,
  ])
  expect([clampThreads(0, limits), clampThreads(99, limits)]).toEqual([1, maxThreads])
})

/** The choice is made once a page, so each test takes the module anew. */
async function chooseBuild() {
  vi.resetModules()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { getEngineVariant } = await import('./engineVariant')
  return getEngineVariant()
}

it('takes the build that somebody chose, the address before what is stored', async () => {
  localStorage.setItem('engine_wasm_type_override', 'multi')
  expect(await chooseBuild()).toBe('multi')
  sessionStorage.setItem('engine_wasm_type_session_override', ' single ')
  expect(await chooseBuild()).toBe('single')
  window.location.href = 'http://localhost/?wasmType=single_simd'
  expect(await chooseBuild()).toBe('single_simd')
  // No build has this name, so the address counts for nothing and the session's choice holds, its
  // spaces trimmed.
  window.location.href = 'http://localhost/?wasmType=best'
  expect(await chooseBuild()).toBe('single')
  window.location.href = 'http://localhost/'
})

it.each([
  [false, false],
  [true, true],
  ['odd', false],
])('takes threads only where workers may start workers: %s', async (answer, isMulti) => {
  // The answer has to come later than the constructor, because canNestWorkers adds its listeners
  // only afterwards. Sent at once, it would be missed, and the probe's timeout would answer yes.
  vi.stubGlobal(
    'Worker',
    class extends EventTarget {
      /**
       * The probe is terminated before its promise resolves, so without this method the choice
       * would never settle.
       */
      terminate = vi.fn()
      constructor() {
        super()
        setTimeout(() => this.dispatchEvent(new MessageEvent('message', { data: answer })))
      }
    },
  )
  // Only the threads are compared, as the rest of the name depends on the SIMD support of the
  // platform that runs the test.
  expect((await chooseBuild()).startsWith('multi')).toBe(isMulti)
})

it('knows the build without threads that is like another', () => {
  const builds = ['multi_simd_relaxed', 'multi_simd', 'multi', 'single_simd', null] as const
  expect(builds.map(getSingleWasmType)).toEqual([
    'single_simd',
    'single_simd',
    'single',
    'single_simd',
    'single',
  ])
})
