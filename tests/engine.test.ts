/*
 * Drives the engine store of the running application from inside its page and checks what searches
 * return. startEngine opens a page, has the store start its engine and hands back a handle on the
 * live store. The tests then run callbacks in the page against that handle, so the position goes
 * in as an argument and plain results come back to be checked here.
 */
import type { JSHandle } from 'playwright-core'
import { expect, test } from 'vitest'
import type { useEngineStore } from '@/engine/engineStore'
import { openPage } from './support/app'

type EngineStore = ReturnType<typeof useEngineStore>

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'
const MOVE = /^[a-i]\d[a-i]\d$/

/**
 * The engine of the opened application, ready to search. The analysis screen would use it for itself and
 * end the searches of a test, so another screen is open.
 */
async function startEngine(wasmType: string): Promise<JSHandle<EngineStore>> {
  const page = await openPage({ path: `/?wasmType=${wasmType}#/settings` })
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
  const store = await page.evaluateHandle((): EngineStore => {
    const root = document.querySelector('#app') ?? {}
    // Vue leaves the application on its root element and Pinia keeps stores by id in _s. The
    // handle refers to the store itself, where evaluate would bring back a serialized copy.
    return Reflect.get(root, '__vue_app__').config.globalProperties.$pinia._s.get('engine')
  })
  const isReady = await store.evaluate((engine) => {
    engine.initEngine()
    return engine.waitForEngineReady()
  })
  expect(isReady).toBe(true)
  return store
}

test.each(['multi_simd_relaxed', 'multi_simd', 'multi', 'single_simd', 'single'])(
  'the build %s searches, stops for a newer search and searches on',
  async (build) => {
    const store = await startEngine(build)
    const { limited, endless, next, depths } = await store.evaluate(async (engines, fen) => {
      const engine = engines.initEngine()
      if (!engine) throw new Error('No engine')
      const limitedDepths: number[] = []
      const stopListening = engines.onInfo((_, { depth, pv }) => {
        if (pv) limitedDepths.push(depth ?? 0)
      })
      const limitedResult = await engine.search({ fen, depth: 6 }).promise
      stopListening()

      const endlessJob = engine.search({ fen: `${fen} moves h2e2` })
      // Having no depth or time, this search ends because the next one replaces it. Its first line
      // is awaited so that it has a move to give when cancelled.
      await new Promise<void>((resolve) => engines.onInfo((_, { pv }) => pv && resolve()))
      const nextJob = engine.search({ fen, depth: 5 })
      return {
        limited: limitedResult,
        endless: await endlessJob.promise,
        next: await nextJob.promise,
        depths: limitedDepths,
      }
    }, START)

    expect(await store.evaluate((engine) => engine.wasmType)).toBe(build)
    expect(limited).toMatchObject({ bestmove: expect.stringMatching(MOVE), cancelled: false })
    expect(depths.at(-1)).toBe(6)
    // Depths may repeat but not fall: 1, 2, 2 passes, 1, 3, 2 fails.
    expect(depths).toEqual(depths.toSorted((a, b) => a - b))
    expect(endless).toMatchObject({ bestmove: expect.stringMatching(MOVE), cancelled: true })
    expect(next).toMatchObject({ bestmove: expect.stringMatching(MOVE), cancelled: false })
  },
)

test('an engine that died without a word is replaced', async () => {
  const store = await startEngine('multi_simd')
  const [lost, found] = await store.evaluate(async (engines, fen) => {
    const engine = engines.initEngine()
    engine?.Engine?.terminate()
    const move = { fen, movetime: 200, apply: true }
    // The second search starts after the first has resolved, since array elements are evaluated in
    // order.
    return [await engine?.search(move).promise, await engine?.search(move).promise]
  }, START)
  expect(lost).toMatchObject({ bestmove: null, cancelled: true })
  expect(found).toMatchObject({ bestmove: expect.stringMatching(MOVE), cancelled: false })
})
