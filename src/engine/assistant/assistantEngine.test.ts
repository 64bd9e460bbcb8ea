// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import type { MessageFromWorker } from '../worker/messages'
import { AssistantEngine } from './assistantEngine'

const host = { ready: vi.fn(), info: vi.fn(), move: vi.fn(), state: vi.fn() }
let engine: AssistantEngine
let workers: { say: (line: string, jobId?: number) => void; told: string[]; isEnded: boolean }[]

/**
 * Stands in for a worker: a real EventTarget, so the engine's own listeners receive what `say`
 * posts. Each start adds a record to `workers`, which shows replacements.
 */
function startWorker(): Worker {
  const worker = new EventTarget()
  const told: string[] = []
  const post = (data: Partial<MessageFromWorker>) =>
    worker.dispatchEvent(new MessageEvent('message', { data }))
  const record = {
    say: (line: string, jobId = 0) => post({ type: 'stdout', line, jobId }),
    told,
    isEnded: false,
  }
  workers.push(record)
  return Object.assign(worker, {
    onerror: null,
    onmessage: null,
    onmessageerror: null,
    // The 'init' message has no command, so `told` lists engine commands only.
    postMessage: ({ command }: { command?: string }) => {
      if (command) told.push(command)
    },
    terminate: () => (record.isEnded = true),
  })
}

const last = () => workers[workers.length - 1]
/**
 * Plays the engine's side of the handshake. Before 'readyok' a search is ignored; emptying `told`
 * afterwards hides the options and 'isready' sent on the way.
 */
function makeReady() {
  last().say('uciok')
  last().say('readyok')
  last().told.length = 0
}

beforeEach(() => {
  // Fake timers have to be in place before `start`, which sets its timeout at once.
  vi.useFakeTimers()
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('weights')))
  Object.assign(window, { ChessLocal: host })
  Object.values(host).forEach((call) => call.mockClear())
  localStorage.clear()
  workers = []
  engine = new AssistantEngine(startWorker)
  engine.start()
  makeReady()
})

it('keeps the settings in bounds and tells the engine only what changed', () => {
  const store = (Hash: number, movetime: number, depth: number) =>
    localStorage.setItem(
      'pikafish_settings',
      JSON.stringify({ engine_settings: { Hash }, thinking_settings: { movetime, depth } }),
    )
  store(2048, 0.01, 300)
  engine.search('a', 1)
  // Without this answer the second search would be queued and a 'stop' sent. Hash is limited to
  // 512 both times, so it isn't sent again for 'b'.
  last().say('bestmove h2e2', 1)
  store(2048, 1000, 0)
  engine.search('b', 2)
  expect(last().told).toEqual([
    'setoption name Hash value 512',
    'position fen a',
    'go movetime 50 depth 255',
    'position fen b',
    'go movetime 600000 depth 60',
  ])
})

it('stops a search that runs over its time, and replaces an engine that does not stop', () => {
  engine.search('a', 1)
  // The stop is due at the move time plus 1500 ms of grace, which falls between 2400 and 2600 ms
  // here.
  vi.advanceTimersByTime(2400)
  expect(last().told).not.toContain('stop')
  vi.advanceTimersByTime(200)
  expect(last().told).toContain('stop')

  // This search only queues up: the 3000 ms for stopping already run from the first 'stop' and
  // aren't started anew. When they end, both searches are dropped, so no move is reported later.
  engine.search('b', 2)
  vi.advanceTimersByTime(3000)
  expect(host.state.mock.calls).toEqual([['本地引擎正在自动重新连接']])
  expect(workers.map(({ isEnded }) => isEnded)).toEqual([true])
  vi.advanceTimersByTime(1000)
  makeReady()
  expect(workers).toHaveLength(2)
  expect(host.ready).toHaveBeenCalledTimes(2)
  expect(host.move).not.toHaveBeenCalled()
})

it('reports no move after a stop', () => {
  engine.search('a', 1)
  // The engine still owes a move for token 1, so its 'bestmove' is accepted but passed to nobody.
  engine.stop()
  last().say('info depth 5', 1)
  last().say('bestmove h2e2', 1)
  expect([host.info.mock.calls, host.move.mock.calls]).toEqual([[], []])
})
