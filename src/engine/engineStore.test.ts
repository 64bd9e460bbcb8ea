// @vitest-environment happy-dom
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { showFailToast, showToast } from 'vant'
import { useNetStore } from '@/stores/net'
import { useSettingsStore } from '@/stores/settings'
import { createEngineWorker } from './builds/createEngineWorker'
import { type EngineVariant, setSessionEngineVariant } from './builds/engineVariant'
import { useEngineStore } from './engineStore'
import { loadEngineAssets } from './files/engineAssets'
import { EngineFileError } from './files/fetchWithProgress'
import { engineSentinel } from './sentinel/engineSentinel'
import { StandInWorker } from '../../tests/support/standInWorker'

// The `spy` option keeps each module's real code and only wraps its exports, so a test replaces
// just the functions it names.
vi.mock('vant', { spy: true })
vi.mock('./builds/createEngineWorker', { spy: true })
vi.mock('./files/engineAssets', { spy: true })

let workers: StandInWorker[]
let pinia: ReturnType<typeof createPinia>

// The clock is faked before any store exists, so polls, restart delays and retries only move when
// a test advances it.
beforeEach(() => {
  vi.useFakeTimers()
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  // A fixed core count keeps the expected thread numbers independent of the machine that runs the
  // tests.
  vi.spyOn(navigator, 'hardwareConcurrency', 'get').mockReturnValue(8)
  vi.mocked(showToast).mockReset()
  vi.mocked(showFailToast).mockReset()
  workers = []
  // Workers are kept in the order they are created: `workers[0]` belongs to the first start,
  // `workers[1]` to the restart after it, and the length counts the starts.
  vi.mocked(createEngineWorker).mockImplementation(() => {
    workers.push(new StandInWorker())
    return workers[workers.length - 1]
  })
  vi.mocked(loadEngineAssets).mockImplementation(async (_, onStatus) => {
    onStatus('Downloading data... (1000/4000)')
    return {
      nnue: new Uint8Array(4),
      wasmModule: null,
      glueUrl: '/pikafish.js',
      variantBase: '/',
      nnueMs: 1,
      nnueFromCache: null,
    }
  })
  pinia = createPinia()
  setActivePinia(pinia)
})

// Disposing the pinia runs the store's own clean-up, which ends its engine and clears its retry
// timer while the clock is still the fake one. Clearing the storage keeps saved settings out of
// the next test.
afterEach(() => {
  disposePinia(pinia)
  localStorage.clear()
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * The worker has to take commands before it says `uciok`, the word on which the store marks the
 * engine as ready.
 */
const answer = (worker: StandInWorker) => {
  worker.takeCommandsFromNowOn()
  worker.say('uciok')
}

async function startEngine(build: EngineVariant) {
  // The build is set first because creating the helper already launches the engine. Advancing by 0
  // ms then lets the asynchronous loading finish, so that `workers[0]` exists.
  setSessionEngineVariant(build)
  const store = useEngineStore()
  store.initEngine()
  await vi.advanceTimersByTimeAsync(0)
  answer(workers[0])
  return store
}

it('offers a middle size before an engine has told what it can do', () => {
  const store = useEngineStore()
  expect(store).toMatchObject({ wasmType: '', maxThreads: 1, maxHash: 256, scoreType: 'Elo' })
})

it('chooses threads and memory once the build is known, and tells the engine', async () => {
  const { engineSettings, uiSettings } = useSettingsStore()
  uiSettings.threadsInit = true
  const store = await startEngine('multi_simd')
  expect(store).toMatchObject({ isEngineReady: true, maxThreads: 8, maxHash: 512 })
  expect(engineSettings).toMatchObject({ Threads: 4, Hash: 256 })
  expect(uiSettings.threadsInit).toBe(false)
  // The last four commands come from the two `setOption` calls made on `uciok`, Threads before
  // Hash, each followed by its own `isready`.
  expect(workers[0].takeCommands().slice(-4)).toEqual([
    'setoption name Threads value 4',
    'isready',
    'setoption name Hash value 256',
    'isready',
  ])
  // A request for 99 threads is cut to the maximum of 8, and the automatic hash follows the
  // threads from 256 to 512.
  expect([store.setThreads(99), engineSettings.Threads, engineSettings.Hash]).toEqual([
    true,
    8,
    512,
  ])
})

it.each([
  [256, true],
  [300, false],
])('takes a stored Hash of %d MB for the automatic one: %s', async (hash, isAuto) => {
  const { engineSettings, uiSettings } = useSettingsStore()
  Object.assign(engineSettings, { Threads: 4, Hash: hash })
  // With null it is still undecided whether the stored hash was automatic, so the start must
  // decide it. For 4 threads the automatic size is 256, so 256 counts as automatic and 300 as
  // chosen by hand.
  uiSettings.hashAuto = null
  const store = await startEngine('multi')
  expect([uiSettings.hashAuto, engineSettings.Hash]).toEqual([isAuto, hash])
  // With 256 stored, noting a manual size answers false and leaves the flag on. With 300 it
  // answers true, and restoring then changes 300 back to 256.
  expect([store.noteManualHash(), uiSettings.hashAuto]).toEqual([!isAuto, isAuto])
  expect([store.restoreAutoHash(), engineSettings.Hash]).toEqual([!isAuto, 256])
})

it('uses one thread where there are no more, and needs no search anew for it', async () => {
  const settings = useSettingsStore()
  const { engineSettings } = settings
  Object.assign(engineSettings, { Threads: 4, Hash: 64 })
  const store = await startEngine('single')
  expect(engineSettings).toMatchObject({ Threads: 1, Hash: 64 })
  // The start itself cut Threads from 4 to 1. That must not count as a change by the user, so the
  // revision stays at 0.
  settings.markChanged()
  expect(settings.engineRevision).toBe(0)
  expect(store).toMatchObject({ maxThreads: 1, maxHash: 64, analyzeThreadMax: 1 })
})

it('shows what the engine had to do with, until the next start', async () => {
  const store = await startEngine('multi_simd')
  workers[0].say('info string memclamp option=Hash requested=64 actual=32')
  expect(store.effectiveHash).toBe(32)
  expect(showToast).toHaveBeenCalledOnce()
  // This replaces the worker inside the same helper, so the second `uciok` has to clear the value
  // of 32 noted for the first worker.
  store.engine?.restartWorker()
  await vi.advanceTimersByTimeAsync(0)
  answer(workers[1])
  expect(store.effectiveHash).toBeNull()
})

it('passes the words of the engine on to all who listen', async () => {
  const store = await startEngine('multi_simd')
  const heard: unknown[] = []
  const remove = store.onInfo((kind, { depth }) => heard.push([kind, depth]))
  store.onInfo((_, __, job) => heard.push(job?.id))
  store.onReady((event) => heard.push(event))
  store.engine?.search({ fen: '9/9 w' })
  workers[0].say('info depth 3')
  remove()
  workers[0].say('info depth 4', 'uciok')
  // Depth 3 reaches both info listeners, giving the pair and job id 1. After `remove` depth 4
  // reaches only the second, giving another 1. The repeated `uciok` is not the first, as the
  // engine was already ready.
  expect(heard).toEqual([['info', 3], 1, 1, { first: false }])
  expect(store.downloadProgress).toBe(1)
})

it('says why no engine will come, and starts another when it is told to', async () => {
  const store = useEngineStore()
  setSessionEngineVariant('single')
  store.initEngine()
  const readiness = store.waitForEngineReady()
  await vi.advanceTimersByTimeAsync(0)
  expect(store.downloadProgress).toBe(1)
  workers[0].send({ type: 'stderr', line: 'no use' })
  workers[0].fail('init', "Unexpected token '?'")
  // 50 ms is one polling step of `waitForEngineReady`, which then wakes, sees the give-up and
  // answers false.
  await vi.advanceTimersByTimeAsync(50)
  expect(await readiness).toBe(false)
  expect(store).toMatchObject({
    engineGaveUp: true,
    engineCompatibilityIssue: true,
    giveUpText: 'gui.engineGaveUp',
    lastEngineStderr: ['no use'],
  })
  expect(showFailToast).toHaveBeenCalledOnce()
  // The helper that gave up is still in place, so this must replace it, which makes a second
  // worker.
  store.configureAndStart()
  await vi.advanceTimersByTimeAsync(0)
  expect([store.engineGaveUp, workers.length]).toEqual([false, 2])
})

it('starts by itself when the network is back, once it has given up without', async () => {
  const net = useNetStore()
  net.navigatorOnline = false
  const lost = new EngineFileError('lost', '/pikafish.data', { cause: new TypeError('no network') })
  vi.mocked(loadEngineAssets).mockRejectedValue(lost)
  const store = useEngineStore()
  setSessionEngineVariant('single')
  store.initEngine()
  // 3000 ms is enough for the restarts to be used up, yet shorter than the 5000 ms after which the
  // store itself would probe the network.
  await vi.advanceTimersByTimeAsync(3000)
  expect(store).toMatchObject({ engineGaveUp: true, giveUpText: 'gui.engineNeedsNetwork' })
  expect(await store.waitForEngineReady()).toBe(false)

  const before = workers.length
  net.navigatorOnline = true
  // The watcher on the network state runs asynchronously, so the clock is advanced by 0 ms before
  // the new worker is counted.
  await vi.advanceTimersByTimeAsync(0)
  expect([store.engineGaveUp, workers.length]).toEqual([false, before + 1])
})

it('starts by itself after an outage that was over before anybody noticed it', async () => {
  const store = await startEngine('multi_simd')
  const probe = vi.spyOn(useNetStore(), 'probeNow').mockResolvedValue(true)
  store.engine?.restartWorker()
  // Each round waits out the restart delay and then fails the newest worker with a network error,
  // until the engine gives up for want of its files.
  for (let start = 0; start < 5; start += 1) {
    await vi.advanceTimersByTimeAsync(400)
    workers.at(-1)?.fail('init', "importScripts on 'WorkerGlobalScope' failed", {}, 'NetworkError')
  }
  expect(store).toMatchObject({ engineGaveUp: true, giveUpText: 'gui.engineNeedsNetwork' })
  // The network state never changed here, so its watcher stays silent. Only the retry timer, due
  // after 5000 ms, can start the engine again.
  await vi.advanceTimersByTimeAsync(5000)
  expect(probe).toHaveBeenCalledOnce()
  expect(store).toMatchObject({ engineGaveUp: false, engine: { WasmType: 'multi_simd' } })
})

it('belongs to whoever claimed it last', async () => {
  const store = await startEngine('multi_simd')
  store.claim('review')
  store.claim('search')
  // Releasing a claim that a later one has replaced leaves the later owner in place.
  store.release('review')
  expect(store.owner).toBe('search')
  expect(store.resume('nobody')).toBeNull()
  store.suspend('study')
  expect([store.engine, store.isEngineReady, workers[0].isTerminated]).toEqual([null, false, true])
  // While the engine is suspended a switch starts nothing; only `resume` brings a new one.
  expect(store.switchEngine()).toBeNull()
  expect(store.resume('study')).toBe(store.engine)
  expect(store.owner).toBeNull()
})

it('lowers the settings that took the last page down, and keeps below them', () => {
  const { engineSettings, uiSettings } = useSettingsStore()
  Object.assign(engineSettings, { Threads: 4, Hash: 2048 })
  const store = useEngineStore()
  store.clampPersistedHash()
  expect(engineSettings.Hash).toBe(512)

  const pending = {
    hash: 512,
    threads: 4,
    wasmType: 'multi',
    tier: 'default',
    armedAt: 1,
    heartbeatAt: 2,
    strikes: 0,
  }
  // The sentinel proposes 256 but its ceiling is 128, so the lower number must win for the setting
  // and for `maxHash`.
  vi.spyOn(engineSentinel, 'hashCeiling').mockReturnValue(128)
  vi.spyOn(engineSentinel, 'checkStartup').mockReturnValue({
    status: 'kill',
    survivedMs: 1,
    pending,
    strikes: 2,
    prevHash: 512,
    prevThreads: 4,
    newHash: 256,
    newThreads: 4,
    target: 'hash',
    changed: true,
  })
  store.checkStartupSentinel()
  expect(engineSettings).toMatchObject({ Threads: 4, Hash: 128 })
  expect([uiSettings.hashAuto, store.maxHash]).toEqual([false, 128])
  // Nothing is awaited before this check, so the lowered value must have been saved at once.
  expect(localStorage.getItem('pikafish_settings')).toContain('"Hash":128')
})
