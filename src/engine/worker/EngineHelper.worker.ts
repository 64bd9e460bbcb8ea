/*
 * Joins the worker's global scope to one WorkerEngine: messages from the page go to its receive
 * method, and what it posts goes back through postMessage. Errors and rejections that nothing
 * caught become error reports on the same path.
 */
import '@/core/olderBrowsers'
import type { EngineFactory } from './engineModule'
import type { MessageFromWorker, MessageToWorker } from './messages'
import { WorkerEngine } from './workerEngine'

const isFactory = (value: unknown): value is EngineFactory => typeof value === 'function'

const engine = new WorkerEngine({
  post: (message: MessageFromWorker) => {
    try {
      postMessage(message)
    } catch {
      // The page is gone.
    }
  },
  loadScript: (url) => importScripts(url),
  findFactory: (name) => {
    const factory: unknown = Reflect.get(self, name)
    return isFactory(factory) ? factory : null
  },
})

self.addEventListener('message', ({ data }: MessageEvent<MessageToWorker>) => engine.receive(data))

self.addEventListener('error', ({ error, message, filename, lineno }) => {
  const place = filename ? ` in ${filename}:${lineno}` : ''
  // Without an error object the event's message is told, and without a message the place.
  engine.reportWorkerError('worker', error ?? (message || `worker script error${place}`))
})

self.addEventListener('unhandledrejection', ({ reason }) => {
  engine.reportWorkerError('unhandledrejection', reason ?? 'unhandled rejection')
})
