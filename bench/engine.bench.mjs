/**
 * Measures the built-in engine: how fast it finds moves, how deep it looks and how soon it answers.
 * Times vary with whatever else the machine does; compare two commits within one run.
 */
import { join } from 'node:path'
import { buildEngine } from '../wasm-engine/build.mjs'
import { BUILDS, openEngine } from '../wasm-engine/nodeEngine.mjs'

/**
 * Keeps the leading "fen", since the text goes straight behind "position" in the commands, where
 * "startpos" may stand as well.
 */
const MIDDLE_GAME = 'fen r1bakab1r/9/1cn4c1/p1p1p3p/5np2/2P6/P3P1P1P/1C2C1N2/9/RNBAKABR1 w'
const THREADS = 4

const MATES = [
  ['mate in 5', 'fen R1bk2Pc1/4a4/5a2b/9/4N4/9/9/r8/4A4/4KAB2 w'],
  ['mate in 6, two knights', 'fen 4k4/4a2N1/9/5N3/9/9/9/9/4Ap3/2BAK4 w'],
  ['mate in 6, rook and cannon', 'fen 8C/9/4bk3/5c3/9/p5R2/9/9/9/2B1KAB2 w'],
]

async function time(work) {
  const start = performance.now()
  const result = await work()
  return { result, milliseconds: performance.now() - start }
}

function show(name, milliseconds, note = '') {
  console.log(`${name.padEnd(46)}${milliseconds.toFixed(1).padStart(9)} ms  ${note}`)
}

/**
 * Without an "info depth" line this gives an empty string, on which the patterns below simply
 * don't match instead of throwing.
 */
const lastInfo = (lines) => lines.findLast((line) => line.startsWith('info depth')) ?? ''
const nps = (lines) => `${lastInfo(lines).match(/ nps (\d+)/)?.[1]} positions a second`

async function measureMoves() {
  const engine = await openEngine(join(BUILDS, 'single_simd'))
  const commands = ['position startpos', 'go perft 5']
  const { result, milliseconds } = await time(() => engine.ask(commands, 'Nodes searched'))
  show('All moves to depth 5', milliseconds, result.at(-1))
}

async function measureSearch() {
  for (const build of ['single', 'single_simd']) {
    const engine = await openEngine(join(BUILDS, build))
    const { result, milliseconds } = await time(() => engine.search('startpos', 'go depth 13'))
    show(`Start position to depth 13, ${build}`, milliseconds, nps(result))
  }
  // This one engine serves all measurements that follow, so its threads and hash size hold for
  // them too. Waiting for "readyok" keeps the work of applying the options out of the first
  // timing.
  const engine = await openEngine(join(BUILDS, 'multi_simd'))
  const options = [`setoption name Threads value ${THREADS}`, 'setoption name Hash value 256']
  await engine.ask([...options, 'isready'], 'readyok')

  const start = await time(() => engine.search('startpos', 'go depth 14'))
  show(`Start position to depth 14, ${THREADS} threads`, start.milliseconds, nps(start.result))
  await measureCandidates(engine)
  await measureMates(engine)
  await measureAnswers(engine)
}

/** The thorough analysis: one search for each candidate, without those already found. */
async function measureCandidates(engine) {
  // With up to 128 lines asked for, a search to depth 1 reports each candidate with a line of its
  // own. MultiPV then goes back to 1, because the timed searches below look for a single best
  // move.
  const all = await engine.ask(
    [`position ${MIDDLE_GAME}`, 'setoption name MultiPV value 128', 'go depth 1'],
    'bestmove',
  )
  engine.engine.sendCommand('setoption name MultiPV value 1')
  // Takes the first move behind " pv ": "multipv 2 score cp 10 pv h2e2" gives h2e2, as the space
  // before "pv" keeps "multipv" from matching. Lines without a variation add nothing.
  const left = new Set(all.flatMap((line) => line.match(/ pv (\w+)/)?.[1] ?? []))
  for (let candidate = 1; candidate <= 5; candidate++) {
    const go = `go depth 14 searchmoves ${[...left].join(' ')}`
    const { result, milliseconds } = await time(() => engine.search(MIDDLE_GAME, go))
    // The last line reads like "bestmove h2e2", so the second word is the move. Once deleted, it
    // is missing from the next searchmoves, and the next round finds the best of the rest.
    const move = result.at(-1).split(' ')[1]
    left.delete(move)
    show(`Middle game, candidate ${candidate} to depth 14`, milliseconds, move)
  }
}

async function measureMates(engine) {
  for (const [name, position] of MATES) {
    const result = await engine.search(position, 'go movetime 3000')
    const mate = lastInfo(result).match(/ score mate (\d+)/)?.[1]
    // Shows when the engine first reported the mate it ended with, by the engine's own clock. The
    // space after the number keeps mate 1 from matching mate 12. Without a mate nothing is found,
    // and the time prints as NaN.
    const found = result.find((line) => line.includes(` score mate ${mate} `))
    show(name, Number(found?.match(/ time (\d+)/)?.[1]), mate ? `in ${mate}` : 'NOT FOUND')
  }
}

async function measureAnswers(engine) {
  // Left without await on purpose: "go" has no limit, so this promise settles only after the
  // "stop" below. The half second lets the search get under way first.
  const running = engine.search('startpos', 'go')
  await new Promise((resolve) => setTimeout(resolve, 500))
  const ready = await time(() => engine.ask(['isready'], 'readyok'))
  show('Answer to "isready" during a search', ready.milliseconds)
  const stop = await time(() => {
    engine.engine.sendCommand('stop')
    return running
  })
  show('Answer to "stop"', stop.milliseconds)
}

await buildEngine()
await measureMoves()
await measureSearch()
process.exit()
