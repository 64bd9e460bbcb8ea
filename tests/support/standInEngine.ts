import { vi } from 'vitest'
import { createEngineWorker } from '@/engine/builds/createEngineWorker'
import { type EngineVariant, setSessionEngineVariant } from '@/engine/builds/engineVariant'
import { loadEngineAssets } from '@/engine/files/engineAssets'
import { StandInWorker } from './standInWorker'

/** What the engine says to a "go" in a position; nothing leaves it searching. */
type Thought = (fen: string, go: string) => string[]

const THINKING_MS = 10

/**
 * Every engine that starts from now on runs in a stand-in worker. The test must spy on
 * `createEngineWorker` and `loadEngineAssets`, and use fake timers.
 */
export function standInForEngine(build: EngineVariant = 'multi_simd') {
  const workers: StandInWorker[] = []
  let think: Thought | null = null
  vi.mocked(createEngineWorker).mockImplementation(() => {
    const worker = new StandInWorker()
    let fen = ''
    worker.onCommand = (command) => {
      if (command.startsWith('position fen ')) fen = command.slice('position fen '.length)
      if (!think || !command.startsWith('go')) return
      const lines = think(fen, command)
      setTimeout(() => worker.say(...lines), THINKING_MS)
    }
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
    /** From now on the engine answers by itself. */
    thinkBy(thought: Thought) {
      think = thought
    },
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
