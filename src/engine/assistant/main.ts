import '@/core/olderBrowsers'
import { createEngineWorker } from '../builds/createEngineWorker'
import { AssistantEngine } from './assistantEngine'

/** The page without a face that the assistant app asks for moves. */
const engine = new AssistantEngine(createEngineWorker)
Object.assign(window, {
  localChess: {
    search: (fen: string, token: number) => engine.search(fen, token),
    stop: () => engine.stop(),
  },
})
engine.start()
