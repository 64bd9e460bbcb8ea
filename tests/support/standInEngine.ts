import { vi } from 'vitest'
import { createEngineWorker } from '@/engine/builds/createEngineWorker'
import { type EngineVariant, setSessionEngineVariant } from '@/engine/builds/engineVariant'
import { loadEngineAssets } from '@/engine/files/engineAssets'
import { StandInWorker } from './standInWorker'

/**
 * Every engine that starts from now on runs in a stand-in worker. The test must spy on
 * `createEngineWorker` and `loadEngineAssets`, and use fake timers.
 */
export function standInForEngine(build: EngineVariant = 'multi_simd') {
  const workers: StandInWorker[] = []
  vi.mocked(createEngineWorker).mockImplementation(() => {
    const worker = new StandInWorker()
    workers.push(worker)
    return worker
  })
  vi.mocked(loadEngineAssets).mockResolvedValue({
    nnue: new Uint8Array(4),
    wasmModule: null,
    glueUrl: '/pikafish.js',
    variantBase: '/',
    nnueMs: 1,
    nnueFromCache: null,
  })
  setSessionEngineVariant(build)

  const latest = () => workers[workers.length - 1]
  return {
    workers,
    latest,
    async say(...lines: string[]) {
      latest().say(...lines)
      await vi.advanceTimersByTimeAsync(0)
    },
    /** A worker has been started: it takes commands and introduces itself. */
    async answer() {
      latest().takeCommandsFromNowOn()
      latest().say('uciok')
      latest().takeCommands()
      await vi.advanceTimersByTimeAsync(0)
    },
  }
}
