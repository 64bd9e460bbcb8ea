import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { vi } from 'vitest'
import { createApp, ref } from 'vue'
import { createEngineWorker } from '@/engine/builds/createEngineWorker'
import { type EngineVariant, setSessionEngineVariant } from '@/engine/builds/engineVariant'
import { loadEngineAssets } from '@/engine/files/engineAssets'
import { type EngineLoopOptions, useEngineLoop } from '@/views/main/engine/useEngineLoop'
import { useLiveInfo } from '@/views/main/engine/useLiveInfo'
import { useGameState } from '@/views/main/game/useGameState'
import { useMoves } from '@/views/main/game/useMoves'
import { useTreeEdits } from '@/views/main/game/useTreeEdits'
import { StandInWorker } from './standInWorker'

const POLL_MS = 100

/**
 * The analysis screen without its looks, over an engine that says what the test has it say. The test
 * must spy on `createEngineWorker` and `loadEngineAssets`, and use fake timers.
 */
export async function openStandInScreen(build: EngineVariant = 'multi_simd') {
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

  const pinia = createPinia()
  setActivePinia(pinia)
  const state = useGameState()
  const viewInactive = ref(false)
  const boardReady = ref(false)
  const tryChessDbAutoMove = vi.fn<EngineLoopOptions['tryChessDbAutoMove']>(() => 'skip')
  const saveGameState = () => {}
  const { makeMoveByString } = useMoves({ state, playMoveSounds: () => {}, saveGameState })
  const { doDeleteMove } = useTreeEdits({ state, saveGameState })

  function setup() {
    const live = useLiveInfo({ state })
    const loop = useEngineLoop({
      state,
      live,
      viewInactive,
      boardReady,
      makeMoveByString,
      doDeleteMove(node) {
        if (node === state.game.moveTree) state.game.undoMove()
        doDeleteMove(node)
      },
      tryChessDbAutoMove,
    })
    return { live, loop }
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
  const latest = () => workers[workers.length - 1]
  const screen = {
    ...followers,
    state,
    game,
    viewInactive,
    tryChessDbAutoMove,
    workers,
    latest,
    /** Lets the screen follow what has happened. */
    settle: () => vi.advanceTimersByTimeAsync(0),
    async play(...moves: string[]) {
      for (const move of moves) game.makeMoveByString(move)
      await screen.settle()
    },
    async say(...lines: string[]) {
      latest().say(...lines)
      await screen.settle()
    },
    /** A worker has been started: it takes commands and introduces itself. */
    async answer() {
      latest().takeCommandsFromNowOn()
      latest().say('uciok')
      latest().takeCommands()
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
