/*
 * Drives a WorkerEngine without a real worker or engine: a fake scope collects what is posted, and
 * a fake factory collects the commands and hands out the options it was given. The tests send
 * messages through receive, play the engine's part by calling callbacks such as onReceiveStdout,
 * and then read the posted messages. The options exist only after start has run with a factory
 * that is found.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { EngineModuleOptions } from './engineModule'
import type { EngineInit, ErrorMessage, MessageFromWorker } from './messages'
import { WorkerEngine } from './workerEngine'

let posted: MessageFromWorker[]
let commands: string[]
let options: EngineModuleOptions
let engine: WorkerEngine

beforeEach(() => {
  posted = []
  commands = []
  engine = new WorkerEngine({
    post: (message) => posted.push(message),
    loadScript: () => {},
    findFactory: (name) =>
      name === 'Pikafish'
        ? async (given) => {
            options = given
            return {
              sendCommand: (command) => {
                // The one command that fails, so that a test can ask for an error report at will.
                if (command === 'crash') throw new Error('unreachable')
                commands.push(command)
              },
            }
          }
        : null,
  })
})

function ofType<Type extends MessageFromWorker['type']>(type: Type) {
  return posted.filter(
    (message): message is Extract<MessageFromWorker, { type: Type }> => message.type === type,
  )
}

async function start(init: Partial<EngineInit> = {}) {
  engine.receive({
    type: 'init',
    payload: {
      workerId: 7,
      wasmType: 'single',
      isMulti: false,
      glueUrl: '/single/pikafish.js',
      variantBase: '/single/',
      nnue: new Uint8Array(4),
      wasmModule: null,
      memory: { shared: false, candidates: [] },
      ...init,
    },
  })
  // A timer fires only after the waiting promise callbacks have run, so the boot is over, well or
  // badly, when start returns.
  await new Promise((resolve) => setTimeout(resolve))
}

const run = (command: string, jobId?: number) => engine.receive({ type: 'command', command, jobId })

/**
 * Sends the failing command and gives the newest error report, whose diagnostic shows the record
 * at that moment.
 */
function crash(): ErrorMessage {
  run('crash')
  const [error] = ofType('error').slice(-1)
  return error
}

it('runs what came too early in its order, and names the search with each line', async () => {
  run('uci')
  run('go depth 1', 3)
  await start()
  expect(posted.map(({ type }) => type)).toEqual(['ready', 'search_started'])
  expect(commands).toEqual(['uci', 'go depth 1'])
  options.onReceiveStdout('bestmove a0a1')
  run('isready')
  options.onReceiveStdout('readyok')
  // The second line still bears job 3: only a "go" changes the job, neither "bestmove" nor
  // "isready" does.
  expect(ofType('stdout')).toMatchObject([{ jobId: 3 }, { jobId: 3 }])
})

it('takes the first memory that the platform gives', async () => {
  // Sizes in WebAssembly are pages of 64 KiB. 70,000 pages are above the limit of 65,536, so the
  // first candidate throws and leaves one error text; 16 pages of the second make 2 ** 20 bytes.
  const size = { initialMB: 1, maximumMB: 2 }
  await start({
    memory: {
      shared: false,
      candidates: [
        { key: 'much', ...size, initial: 70_000, maximum: 70_000 },
        { key: '1/2', ...size, initial: 16, maximum: 32 },
      ],
    },
  })
  expect(ofType('ready')).toMatchObject([{ memory: { ...size, shared: false } }])
  expect(ofType('ready')[0].memoryErrors).toHaveLength(1)
  expect(options.wasmMemory?.buffer.byteLength).toBe(2 ** 20)
})

it('tells why it could not start', async () => {
  await start({ factoryName: 'Missing' })
  expect(ofType('error')).toMatchObject([
    { stage: 'init', message: 'Engine glue did not define the Missing factory' },
  ])
})

describe('the record for reports', () => {
  it('keeps both ends of a long game and names no position', async () => {
    await start()
    // 450 moves of four characters with 449 spaces make 2,249 characters, which is above the limit
    // of 2,000. The last 40 moves must stand behind the gap.
    const moves = Array.from({ length: 450 }, (_, index) => `a0a${index % 10}`)
    run(`position fen 9/9 w moves ${moves.join(' ')}`)
    options.onExit(1)
    const [exit] = ofType('exit')
    expect(exit.lastCommandFullTruncated).toBe(true)
    expect(exit.lastCommandFull?.length).toBeLessThanOrEqual(2000)
    expect(exit.lastCommandFull).toMatch(/^position fen 9\/9 w moves a0a0 a0a1 .* … (\S+ ){39}\S+$/)
    expect(exit.lastCommand).toBe('position (450 moves)')
    expect(exit.diagnostic.command).toBe('position [redacted] ')
  })

  it('lets no vague error hide a clear reason, until the next command', async () => {
    await start()
    run('go')
    options.onReceiveStdout('info string Reason: std::bad_alloc')
    // This line counts as a reason but fits no class, so the "oom" found before it stays. The line
    // itself is kept without its query.
    options.onReceiveStderr('ERROR in https://example.org/a.wasm?token=1')
    // Worker 6 isn't this one, so only the second request gets an answer.
    engine.receive({ type: 'diagnose', workerId: 6, jobId: null, incidentId: 'other' })
    engine.receive({ type: 'diagnose', workerId: 7, jobId: null, incidentId: 'mine' })
    expect(ofType('diagnostic')).toMatchObject([
      {
        incidentId: 'mine',
        snapshot: {
          reason: 'std::bad_alloc',
          reasonClass: 'oom',
          stderr: ['ERROR in https://example.org/a.wasm'],
        },
      },
    ])
    run('stop')
    // Each command clears the reason, and "unreachable" tells none of its own.
    expect(crash().diagnostic).toMatchObject({ reason: '', reasonClass: 'unknown' })
  })

  it('keeps the lines that matter and the memory that the engine really has', async () => {
    await start()
    run('setoption name Hash value 512')
    options.onReceiveStdout('info string ERROR first')
    // With the first line these make six, the most that is kept. The clamp line is the seventh and
    // pushes out "info string 1", the oldest without an error in it.
    for (let line = 1; line <= 5; line += 1) options.onReceiveStdout(`info string ${line}`)
    options.onReceiveStdout('info string memclamp option=Hash requested=512 actual=256')
    run('go')
    expect(ofType('search_started')).toMatchObject([{ actualHash: 256, actualThreads: null }])
    const { stdout } = crash().diagnostic
    expect(stdout).toHaveLength(6)
    expect(stdout.slice(0, 2)).toEqual(['info string ERROR first', 'info string 2'])
  })
})
