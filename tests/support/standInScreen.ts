import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { vi } from 'vitest'
import { createApp, ref } from 'vue'
import type { EngineVariant } from '@/engine/builds/engineVariant'
import { type EngineLoopOptions, useEngineLoop } from '@/views/main/engine/useEngineLoop'
import { useLiveInfo } from '@/views/main/engine/useLiveInfo'
import { useGameState } from '@/views/main/game/useGameState'
import { useMoves } from '@/views/main/game/useMoves'
import { type GameAnalysis, useGameAnalysis } from '@/views/main/useGameAnalysis'
import { standInForEngine } from './standInEngine'

const POLL_MS = 100

/**
 * The analysis screen without its looks, over an engine that says what the test has it say. The test
 * must spy on `createEngineWorker` and `loadEngineAssets`, and use fake timers.
 */
export async function openStandInScreen(build: EngineVariant = 'multi_simd') {
  const engine = standInForEngine(build)
  const { workers, latest } = engine
  const pinia = createPinia()
  setActivePinia(pinia)
  const state = useGameState()
  const viewInactive = ref(false)
  const boardReady = ref(false)
  const tryKnownMove = vi.fn<EngineLoopOptions['tryKnownMove']>(() => 'skip')
  const { makeMoveByString } = useMoves({ state, playMoveSounds: () => {} })

  function setup() {
    const live = useLiveInfo({ state, standing: async () => {} })
    const loop = useEngineLoop({
      state,
      live,
      viewInactive,
      boardReady,
      painted: async () => {},
      makeMoveByString,
      tryKnownMove,
      gameAnalysis: {
        isRunning: () => gameAnalysis.isRunning(),
        isEngineFree: () => gameAnalysis.isEngineFree(),
        stop: () => gameAnalysis.stop(),
      },
    })
    const gameAnalysis: GameAnalysis = useGameAnalysis({
      state,
      live,
      loop,
      viewInactive,
      isEditing: () => false,
    })
    return { live, loop, gameAnalysis }
  }
  let followers: ReturnType<typeof setup> | undefined
  const app = createApp({
    setup() {
      followers = setup()
      return () => null
    },
  })
  app.use(pinia).mount(document.createElement('div'))
  if (!followers) throw new Error('The screen did not open')

  const { game } = state
  const screen = {
    ...followers,
    state,
    game,
    viewInactive,
    tryKnownMove,
    workers,
    latest,
    /** Lets the screen follow what has happened. */
    settle: () => vi.advanceTimersByTimeAsync(0),
    async play(...moves: string[]) {
      for (const move of moves) game.makeMoveByString(move)
      await screen.settle()
    },
    say: engine.say,
    thinkBy: engine.thinkBy,
    /** A worker has been started: it introduces itself, and the screen notices. */
    async answer() {
      await engine.answer()
      await vi.advanceTimersByTimeAsync(POLL_MS)
    },
    /** What the engine was told to search or to stop, in few words. */
    searches: () => latest().takeCommands().flatMap(summarise),
    close() {
      app.unmount()
      disposePinia(pinia)
    },
  }
  boardReady.value = true
  await screen.settle()
  await screen.answer()
  return screen
}

/** "position fen … moves h2e2" and "go depth 5" become "h2e2" and "go depth 5". */
function summarise(command: string): string[] {
  const [word] = command.split(' ')
  if (word === 'position') return [command.split(' moves ')[1] ?? 'start']
  return word === 'go' || word === 'stop' ? [command] : []
}
