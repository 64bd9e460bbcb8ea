// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { Telemetry } from '@/services/telemetry'
import { createEngineWorker } from './builds/createEngineWorker'
import {
  type EngineVariant,
  getEngineVariant,
  setSessionEngineVariant,
} from './builds/engineVariant'
import { EngineDiagnostics } from './diagnostics/engineDiagnostics'
import { EngineHelper } from './engineHelper'
import { loadEngineAssets } from './files/engineAssets'
import { engineSentinel } from './sentinel/engineSentinel'
import { StandInWorker } from '../../tests/support/standInWorker'

// With spy set, vitest keeps each real module and wraps its exports as spies, so the setup before
// each test can swap the behaviour of one function and leave the types and other exports alone.
// The calls are hoisted above the imports, so the helper gets the wrapped versions too.
vi.mock('./builds/createEngineWorker', { spy: true })
vi.mock('./files/engineAssets', { spy: true })

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'
const OTHER = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b'
const THIRD = '3k5/9/9/9/9/9/9/9/9/4K4 w'

let workers: StandInWorker[]
let helper: EngineHelper

const latest = () => {
  const worker = workers.at(-1)
  if (!worker) throw new Error('No worker was started')
  return worker
}

beforeEach(() => {
  // Fake timers go in before a helper exists, so that the deadlines and restart delays it sets up
  // run on the clock that the tests move by hand.
  vi.useFakeTimers()
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  vi.spyOn(Telemetry, 'report').mockReturnValue(null)
  workers = []
  vi.mocked(createEngineWorker).mockImplementation(() => {
    const worker = new StandInWorker()
    workers.push(worker)
    return worker
  })
  vi.mocked(loadEngineAssets).mockImplementation(async () => ({
    nnue: new Uint8Array(4),
    wasmModule: null,
    glueUrl: '/pikafish.js',
    variantBase: '/',
    nnueMs: 1,
    nnueFromCache: null,
  }))
  // Fixes the number of cores, so that expected thread settings do not depend on the machine that
  // runs the tests. Restoring mocks does not undo this, as it is a plain property.
  Object.defineProperty(navigator, 'hardwareConcurrency', { value: 8, configurable: true })
})

afterEach(() => {
  // Disposes while the timers are still fake, so nothing of this helper runs on into the next
  // test. Every test must therefore have created a helper of its own. The sentinel is a
  // module-level object shared by all tests and has to be disarmed separately.
  helper.dispose()
  engineSentinel.disarm('test')
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** An engine that has introduced itself, its start-up commands taken away. */
async function startEngine(build: EngineVariant, options = {}): Promise<StandInWorker> {
  await createHelper(build, options)
  latest().takeCommandsFromNowOn()
  latest().say('uciok')
  // Empties the list, so a test sees only what is sent after start-up. No readyok has been said,
  // so the isready questions of the start-up are still open; tests that depend on them being
  // answered say readyok themselves.
  latest().takeCommands()
  return latest()
}

async function createHelper(build: EngineVariant, options = {}): Promise<void> {
  setSessionEngineVariant(build)
  const diagnostics = new EngineDiagnostics({ emit: () => {}, base: () => ({}) })
  helper = new EngineHelper(options, diagnostics)
  // Moving the clock by nothing still lets pending promises settle, among them the mocked asset
  // load. Without it, latest() could be called before there is a worker.
  await vi.advanceTimersByTimeAsync(0)
}

describe('starting', () => {
  it('introduces itself and sets the threads before the memory, asking after each', async () => {
    await createHelper('multi_simd', {
      MultiPV: 2,
      Hash: 9999,
      Threads: 4,
      'Sixty Move Rule': true,
    })
    const job = helper.search({ fen: START, depth: 5 })
    // The search was asked for before the worker took commands, so it is held back. It goes out
    // last, behind the options, and the Hash of 9999 is sent as 512.
    expect(latest().takeCommands()).toEqual([])

    latest().takeCommandsFromNowOn()
    expect(latest().takeCommands()).toEqual([
      'uci',
      'setoption name Threads value 4',
      'isready',
      'setoption name Hash value 512',
      'isready',
      'setoption name MultiPV value 2',
      'setoption name Sixty Move Rule value true',
      `position fen ${START}`,
      'go depth 5',
    ])
    expect(helper.currentJob).toBe(job)
  })

  it('is ready before it says so', async () => {
    await createHelper('single')
    const states: boolean[] = []
    // Both handlers read Ready while they run. If the flag were set only after the events, false
    // would be recorded here, and a handler that starts a search at once would find an engine that
    // is not ready.
    helper.OptionEvent = () => states.push(helper.Ready)
    helper.UCIOKEvent = () => states.push(helper.Ready)
    latest().takeCommandsFromNowOn()
    expect(helper.Ready).toBe(false)
    latest().say('option name Hash type spin default 16 min 1 max 1024', 'uciok')
    expect(states).toEqual([true, true])
    expect(helper.DeclaredOptions).toMatchObject([{ name: 'Hash', max: 1024 }])
  })

  it('sends memory settings only when they change what the engine has', async () => {
    const worker = await startEngine('multi_simd', { Hash: 128 })
    helper.setOption('HASH', 64)
    // Same option and same value, though the name is in another case and the value is a string, so
    // nothing is sent. One setoption for the two calls proves both comparisons.
    helper.setOption('hash', '64')
    expect(worker.takeCommands()).toEqual(['setoption name Hash value 64', 'isready'])

    // The engine reports that it got 32 of the 64. What it has now differs from what is wanted, so
    // asking for 64 again is a change and is sent once more.
    worker.say('info string memclamp option=Hash requested=64 actual=32')
    helper.setOption('Hash', 64)
    expect(worker.takeCommands()).toEqual(['setoption name Hash value 64', 'isready'])
  })
})

describe('memory that a search has used', () => {
  it('comes back by a new worker between searches when less is wanted', async () => {
    const options = { Hash: 256 }
    const worker = await startEngine('multi_simd', options)
    helper.search({ fen: START })
    // This is the very object that the helper was given, so the wish for less memory shows both in
    // the options and in the call below. The running search must not be cut off for it: the worker
    // is replaced only once bestmove has come.
    options.Hash = 64
    helper.setOption('Hash', 64)
    expect(worker.isTerminated).toBe(false)
    worker.say('bestmove h2e2')
    expect(worker.isTerminated).toBe(true)
    latest().takeCommandsFromNowOn()
    expect(latest().takeCommands()).toContain('setoption name Hash value 64')
  })

  it('is no more than the engine could get', async () => {
    const worker = await startEngine('multi_simd', { Hash: 256 })
    helper.search({ fen: START })
    // The engine got 128 where 256 was wanted. The wish is not below what the search used, so the
    // worker stays; comparing with the requested figure alone would not show this difference.
    worker.say('info string memclamp option=Hash requested=256 actual=128', 'bestmove h2e2')
    expect(worker.isTerminated).toBe(false)
  })
})

describe('searching with threads', () => {
  it('plays weaker for an opponent only, never for an analysis', async () => {
    const worker = await startEngine('multi_simd', { 'Skill Level': 5 })
    // The level is already 5 from the start-up, so the first search sends no option. The second
    // raises it to 20, the third finds it there, and the fourth brings back 5: two changes for
    // four searches.
    for (const apply of [true, false, false, true]) {
      helper.search({ fen: START, apply })
      worker.say('bestmove h2e2')
    }
    const told = worker.takeCommands().filter((command) => !command.startsWith('position'))
    expect(told).toEqual([
      'go',
      'setoption name Skill Level value 20',
      'go',
      'go',
      'setoption name Skill Level value 5',
      'go',
    ])
  })

  it('stops the running search once, drops the waiting one and mixes no results', async () => {
    const worker = await startEngine('multi_simd')
    const infos: unknown[] = []
    helper.InfoEvent = (_, info, job) => infos.push([info.depth, job?.id])
    const first = helper.search({ fen: START })
    worker.say('info depth 1 pv h2e2')
    const second = helper.search({ fen: OTHER })
    const third = helper.search({ fen: THIRD })
    // This line belongs to the first search, which has been told to stop and is no longer the
    // current job. It must not reach InfoEvent as if it were about the third, so infos ends with
    // depth 1 alone.
    worker.say('info depth 2 pv h2e2')
    expect(worker.takeCommands()).toEqual([`position fen ${START}`, 'go', 'stop'])
    expect(await second.promise).toEqual({
      bestmove: null,
      ponder: null,
      cancelled: true,
      fen: OTHER,
    })
    expect(helper.currentJob).toBe(third)

    worker.say('bestmove h2e2 ponder h9g7')
    // A superseded search still hands over the move that the engine found, but marked as
    // cancelled. The second one never ran, so it ended at once without a move.
    expect(await first.promise).toEqual({
      bestmove: 'h2e2',
      ponder: 'h9g7',
      cancelled: true,
      fen: START,
    })
    expect(worker.takeCommands()).toEqual([`position fen ${THIRD}`, 'go'])
    expect(infos).toEqual([[1, first.id]])
  })

  it('waits for the end of a search outside the queue', async () => {
    const worker = await startEngine('multi_simd')
    const ends: unknown[] = []
    helper.BestmoveEvent = (...end) => ends.push(end)
    helper.setFen(START)
    // A direct go passes its time on unrounded and leaves out the -1 and the 0. While it runs,
    // another go is refused, whereas a queued search stops it and waits for its bestmove.
    expect(helper.go(1500.5, -1, 0, ['h2e2'])).toBe(true)
    expect(helper.go(100)).toBe(false)
    const job = helper.search({ fen: OTHER, movetime: 1500.7, depth: 300, nodes: -1 })
    expect(worker.takeCommands()).toEqual([
      `position fen ${START}`,
      'go movetime 1500.5 searchmoves h2e2',
      'stop',
    ])
    worker.say('bestmove h2e2')
    expect(ends).toEqual([['h2e2', null]])
    // The queue tidies the limits: 1500.7 is cut to 1500, depth 300 is held to 255, and nodes of
    // -1 is dropped.
    expect(worker.takeCommands()).toEqual([`position fen ${OTHER}`, 'go movetime 1500 depth 255'])
    worker.say('bestmove (none)')
    expect(await job.promise).toMatchObject({ bestmove: '(none)', cancelled: false })
  })

  it('gives the move of a harvested search to be played', async () => {
    const worker = await startEngine('multi_simd')
    helper.search({ fen: START })
    // Harvesting ends the search early but keeps its result as a regular one, so cancelled is
    // false, unlike a search that another one replaces. With no search left, there is nothing to
    // harvest and the answer is null.
    const harvest = helper.harvestCurrent()
    worker.say('bestmove h2e2')
    expect(await harvest).toMatchObject({ bestmove: 'h2e2', cancelled: false })
    expect(helper.harvestCurrent()).toBeNull()
  })
})

describe('searching without threads', () => {
  it('takes the last line as the result and searches on in a new worker', async () => {
    const worker = await startEngine('single_simd')
    const first = helper.search({ fen: START })
    worker.say('info depth 8 score cp 3 pv h2e2 h9g7 h0g2')
    worker.takeCommands()
    const next = helper.search({ fen: OTHER })
    // No stop is sent to this build. The result is read from the last pv, whose first two moves
    // become bestmove and ponder, and the worker is terminated to end the search.
    expect(await first.promise).toMatchObject({ bestmove: 'h2e2', ponder: 'h9g7', cancelled: true })
    expect(worker.isTerminated).toBe(true)
    expect(worker.takeCommands()).toEqual([])

    // A late bestmove from the terminated worker must not end the new search; a0a1 appears in no
    // result.
    worker.say('bestmove a0a1')
    latest().takeCommandsFromNowOn()
    expect(latest().takeCommands().slice(-2)).toEqual([`position fen ${OTHER}`, 'go'])
    latest().say('bestmove b2e2')
    expect(await next.promise).toMatchObject({ bestmove: 'b2e2', cancelled: false })
    expect(workers).toHaveLength(2)
  })

  it('ends a search outside the queue with the moves that it named', async () => {
    const worker = await startEngine('single')
    const ends: unknown[] = []
    // Also records whether the helper still holds the old worker while the event runs. It does
    // not, so a handler may start the next search without reaching the terminated one.
    helper.BestmoveEvent = (...end) => ends.push(end, helper.Engine === worker)
    helper.stop()
    helper.go(1000)
    worker.say('info depth 8 pv h2e2 h9g7')
    helper.stop()
    expect(ends).toEqual([['h2e2', 'h9g7'], false])
    expect(workers).toHaveLength(2)
  })
})

describe('refused positions', () => {
  it('never sends one twice', async () => {
    const worker = await startEngine('multi_simd')
    const rejected: unknown[] = []
    helper.PositionRejectedEvent = ({ code }, fen) => rejected.push([code, fen])
    const job = helper.search({ fen: THIRD })
    // An error about go says nothing against the position, so only the second error marks THIRD as
    // refused. The bestmove that follows is not handed out as a move for it.
    worker.say('info string ERROR command=go code=invalid_go_argument arg=x message=No.')
    worker.say('info string ERROR command=position code=king_count message=No kings.')
    worker.say('bestmove h2e2')
    expect(await job.promise).toMatchObject({ bestmove: null, cancelled: true })

    const running = helper.search({ fen: START })
    worker.takeCommands()
    expect(await helper.search({ fen: THIRD }).promise).toMatchObject({
      cancelled: true,
      fen: THIRD,
    })
    expect(worker.takeCommands()).toEqual([])
    expect(helper.currentJob).toBe(running)
    expect(rejected).toEqual([['king_count', THIRD]])
  })

  it('remembers the one that the engine exited over', async () => {
    const worker = await startEngine('multi_simd')
    helper.search({ fen: THIRD })
    // The reported command carries no position, so the helper has to rely on its own record of
    // what was being searched when the engine exited.
    worker.exit(1, { command: 'position [redacted] ', reason: 'Illegal move: a0a9' })
    await vi.advanceTimersByTimeAsync(0)
    latest().takeCommandsFromNowOn()
    latest().takeCommands()
    helper.search({ fen: THIRD })
    expect(latest().takeCommands()).toEqual([])
  })
})

describe('stalls', () => {
  const playing = { fen: START, movetime: 3000, apply: true }

  it('replaces an engine that says nothing, even when it answers', async () => {
    const worker = await startEngine('multi_simd')
    const job = helper.search(playing)
    worker.takeCommands()
    await vi.advanceTimersByTimeAsync(2000)
    expect(worker.takeCommands()).toEqual(['isready'])
    // Answering isready shows that the worker is alive, not that the search is getting anywhere.
    // After 2000 ms more without output it is replaced.
    worker.say('readyok')
    await vi.advanceTimersByTimeAsync(2000)
    expect(await job.promise).toMatchObject({ bestmove: null, cancelled: true })
    expect(worker.isTerminated).toBe(true)
    expect(workers).toHaveLength(2)
  })

  it('leaves one alone that is only late', async () => {
    const worker = await startEngine('multi_simd')
    const job = helper.search(playing)
    worker.say('info depth 1 pv h2e2')
    worker.takeCommands()
    // Once a line has come, the question waits until 5000 ms, which is 2000 past the movetime of
    // 3000. A bestmove after the question still counts as a normal result and calls off the
    // replacement.
    await vi.advanceTimersByTimeAsync(4999)
    expect(worker.takeCommands()).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
    expect(worker.takeCommands()).toEqual(['isready'])
    worker.say('bestmove h2e2')
    await vi.advanceTimersByTimeAsync(60_000)
    expect(await job.promise).toMatchObject({ bestmove: 'h2e2', cancelled: false })
    expect(workers).toHaveLength(1)
  })

  it('tells its own question from that of the sentinel', async () => {
    const worker = await startEngine('multi_simd')
    // Answers the two questions left from the start-up. After that, the helper's own question is
    // sent before the one that follows the Hash change, and answers are matched in that order: the
    // first readyok is the helper's, the second the sentinel's.
    worker.say('readyok', 'readyok')
    const confirm = vi.spyOn(engineSentinel, 'onReadyOk')
    helper.search(playing)
    await vi.advanceTimersByTimeAsync(2000)
    helper.setOption('Hash', 64)
    worker.say('readyok')
    expect(confirm).not.toHaveBeenCalled()
    worker.say('readyok')
    expect(confirm).toHaveBeenCalledOnce()
  })

  it('replaces an engine that does not end its search when it is told to', async () => {
    const worker = await startEngine('multi_simd')
    const first = helper.search({ fen: START })
    worker.say('info depth 1 pv h2e2')
    helper.search({ fen: OTHER })
    await vi.advanceTimersByTimeAsync(2000)
    // Neither a newer search nor another info line restarts the wait for the stopped one. The
    // question comes 3000 ms after the stop, here 2000 and then 1000.
    helper.search({ fen: THIRD })
    worker.say('info depth 2 pv h2e2')
    await vi.advanceTimersByTimeAsync(1000)
    expect(worker.takeCommands().at(-1)).toBe('isready')
    worker.say('readyok')
    await vi.advanceTimersByTimeAsync(2000)
    expect(worker.isTerminated).toBe(true)
    expect(await first.promise).toMatchObject({ bestmove: null, cancelled: true })
    latest().takeCommandsFromNowOn()
    expect(latest().takeCommands().slice(-2)).toEqual([`position fen ${THIRD}`, 'go'])
  })

  it('waits for a stopped engine that is still busy with what it was told before', async () => {
    const worker = await startEngine('multi_simd', { Threads: 2, Hash: 64 })
    helper.search({ fen: START })
    helper.stop()
    // The start-up questions are still unanswered, so the engine may not have got to the stop yet.
    // Even 15 seconds of silence do not count against it.
    await vi.advanceTimersByTimeAsync(15_000)
    expect(worker.isTerminated).toBe(false)
    worker.say('readyok', 'readyok')
    await vi.advanceTimersByTimeAsync(1000)
    worker.say('bestmove h2e2')
    await vi.advanceTimersByTimeAsync(60_000)
    expect(workers).toHaveLength(1)
  })

  it('judges no stopped engine by a timer that came late', async () => {
    const worker = await startEngine('multi_simd')
    helper.search({ fen: START })
    helper.stop()
    const begin = performance.now()
    // The timer is due after 3000 ms but finds the clock at 9000. Being that late, it says more
    // about a page that was held up than about the engine, so no question is asked.
    vi.spyOn(performance, 'now').mockReturnValue(begin + 9000)
    await vi.advanceTimersByTimeAsync(3000)
    expect(worker.isTerminated).toBe(false)
    expect(worker.takeCommands()).not.toContain('isready')
  })

  it('gives an analysis time to begin, and little to say its first line', async () => {
    const worker = await startEngine('multi_simd')
    helper.search({ fen: START })
    worker.say('readyok')
    worker.takeCommands()
    await vi.advanceTimersByTimeAsync(20_000)
    expect(worker.takeCommands()).toEqual([])
    // Silence counts only from this message. Before it, 20 seconds pass without a question; after
    // it, 2000 ms are enough.
    worker.send({ type: 'search_started', jobId: 1, actualHash: 64, actualThreads: 2 })
    await vi.advanceTimersByTimeAsync(2000)
    expect(worker.takeCommands()).toEqual(['isready'])
  })

  it('lets an analysis think for as long as it likes, and waits while the page is hidden', async () => {
    const worker = await startEngine('multi_simd')
    helper.search({ fen: START })
    worker.send({ type: 'search_started', jobId: 1, actualHash: 64, actualThreads: 2 })
    worker.say('info depth 1 pv h2e2')
    await vi.advanceTimersByTimeAsync(60_000)
    worker.say('bestmove h2e2')
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
    helper.search(playing)
    await vi.advanceTimersByTimeAsync(60_000)
    expect(worker.takeCommands()).not.toContain('isready')
    expect(workers).toHaveLength(1)
  })
})

describe('failures', () => {
  const gaveUp = vi.fn()
  beforeEach(() => gaveUp.mockClear())

  it('gives up after five starts that came to nothing, and not after crashes of an engine that ran', async () => {
    await createHelper('single')
    helper.GiveUpEvent = gaveUp
    for (let crash = 0; crash < 8; crash += 1) {
      latest().takeCommandsFromNowOn()
      latest().fail('abort', 'unreachable')
      await vi.advanceTimersByTimeAsync(400)
    }
    // Each of the eight engines took commands before it failed, so none counts as a start that
    // came to nothing.
    expect(gaveUp).not.toHaveBeenCalled()
    const before = workers.length
    for (let start = 0; start < 5; start += 1) {
      latest().fail('abort', 'unreachable')
      await vi.advanceTimersByTimeAsync(400)
    }
    expect(gaveUp).toHaveBeenCalledExactlyOnceWith(undefined)
    // The first of the five failing workers was already there when before was read, and the fifth
    // failure brings no replacement, which leaves four new ones.
    expect(workers.length - before).toBe(4)
  })

  it('starts one engine when it is told to while it waits to start again', async () => {
    const worker = await startEngine('single')
    worker.fail('abort', 'unreachable')
    // The failure has already planned a restart. This call has to take its place, or a second
    // engine would come up beside the first.
    helper.restartWorker()
    await vi.advanceTimersByTimeAsync(1000)
    expect(workers.filter(({ isTerminated }) => !isTerminated)).toHaveLength(1)
  })

  it('fails a start that takes too long', async () => {
    await createHelper('single')
    // The limit of 25000 ms plus 400 for the delay before the next start. The second worker takes
    // commands but never says uciok, and that fails in the same way.
    await vi.advanceTimersByTimeAsync(25_400)
    expect(workers).toHaveLength(2)
    latest().takeCommandsFromNowOn()
    await vi.advanceTimersByTimeAsync(25_400)
    expect(workers).toHaveLength(3)
    expect(Telemetry.report).toHaveBeenCalledWith(
      'engine_fail',
      'init_timeout',
      'engine did not become ready within 25000ms',
      expect.anything(),
    )
  })

  it.each([
    ['init', "Failed to construct 'Worker'", {}, 'single_simd'],
    ['abort', 'Aborted', {}, 'multi_simd'],
  ] as const)('starts again at once after %s: %s', async (stage, text, snapshot, build) => {
    await createHelper('multi_simd')
    latest().fail(stage, text, snapshot)
    // No time is advanced in between, so the replacement must be created within the failure's own
    // handling.
    expect(workers).toHaveLength(2)
    expect(helper.WasmType).toBe(build)
    expect(await getEngineVariant()).toBe(build)
  })

  it('does without threads once they took too much memory, for as long as the page lives', async () => {
    const worker = await startEngine('multi_simd')
    worker.exit(1, { reason: 'std::bad_alloc', reasonClass: 'oom' })
    expect(helper).toMatchObject({ WasmType: 'single_simd', FallbackTriggered: true })
    // The helper falls back to a build without threads, but the chosen variant stays as it was, so
    // the fallback is not kept as the session's choice.
    expect(await getEngineVariant()).toBe('multi_simd')
  })

  it('says when the browser is too old, and tries no more', async () => {
    await createHelper('multi_simd')
    helper.GiveUpEvent = gaveUp
    // A syntax error means that the browser cannot parse the script, and another start would end
    // the same way. The helper gives up on the first failure, with a reason.
    latest().fail('init', "Unexpected token '?'")
    await vi.advanceTimersByTimeAsync(60_000)
    expect(gaveUp).toHaveBeenCalledExactlyOnceWith('browser_unsupported')
    expect(workers).toHaveLength(1)
  })

  it('hears nothing of an engine that is gone', async () => {
    const worker = await startEngine('multi_simd')
    const job = helper.search({ fen: START })
    helper.dispose()
    expect(await job.promise).toMatchObject({ cancelled: true })
    // The old worker is made to act and fail after dispose. Neither may start a new engine, even a
    // minute later.
    worker.takeCommandsFromNowOn()
    worker.fail('abort', 'late')
    await vi.advanceTimersByTimeAsync(60_000)
    expect(workers).toHaveLength(1)
    expect(helper.Engine).toBeNull()
  })
})
