/**
 * Plays two builds of the engine against each other, each opening twice with changed sides:
 *   node wasm-engine/tuning/match.mjs NEW OLD [games=200] [limits="nodes 20000"] [workers=3]
 * NEW and OLD are folders of single-threaded builds; copy one from public/engine before a change.
 */
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Worker, isMainThread, parentPort, workerData } from 'node:worker_threads'
import { createRandom } from './game.mjs'
import { createPlayer } from './player.mjs'

const OPENING_PLIES = 6
const LONGEST = 300
/** Both sides must agree for so long that the game is decided before it is cut short. */
const AGREED_PLIES = 8
const DECIDED = 700

/** Random but fair: moves among the best few of a shallow search. */
function openingMoves(player, seed) {
  const random = createRandom(seed + 1)
  const moves = []
  player.run('setoption name MultiPV value 8')
  while (moves.length < OPENING_PLIES) {
    player.run(`position startpos moves ${moves.join(' ')}`)
    const lines = player.run('go depth 4').filter((line) => line.startsWith('info depth 4 '))
    moves.push(lines[random(lines.length)].split(' pv ')[1].split(' ')[0])
  }
  player.run('setoption name MultiPV value 1')
  return moves
}

/** The points of the first player: 1, 0.5 or 0. */
function playGame(first, second, opening, limits) {
  const moves = [...opening]
  let agreed = 0
  for (const player of [first, second]) player.run('ucinewgame')
  while (moves.length < LONGEST) {
    const firstToMove = (moves.length - opening.length) % 2 === 0
    const verdict = first.judge(moves)
    if (verdict === 'drawn') return 0.5
    if (verdict !== 'open') return (verdict === 'won') === firstToMove ? 1 : 0
    const { move, score } = (firstToMove ? first : second).choose(moves, limits)
    const view = firstToMove ? score : -score
    if (Math.abs(view) < DECIDED) agreed = 0
    else agreed = Math.sign(view) === Math.sign(agreed) ? agreed + Math.sign(view) : Math.sign(view)
    if (Math.abs(agreed) >= AGREED_PLIES) return agreed > 0 ? 1 : 0
    moves.push(move)
  }
  return 0.5
}

async function playPairs({ folders, limits, worker, workers, pairs, seed }) {
  const [first, second] = await Promise.all(folders.map((folder) => createPlayer(folder)))
  for (let pair = worker; pair < pairs; pair += workers) {
    const opening = openingMoves(second, seed + pair)
    parentPort.postMessage(playGame(first, second, opening, limits))
    parentPort.postMessage(1 - playGame(second, first, opening, limits))
  }
}

function describe(points) {
  const games = points.length
  const mean = points.reduce((sum, point) => sum + point, 0) / games
  const variance = points.reduce((sum, point) => sum + (point - mean) ** 2, 0) / games
  const elo = (share) => -400 * Math.log10(1 / Math.min(Math.max(share, 0.001), 0.999) - 1)
  const margin = 1.96 * Math.sqrt(variance / games)
  const count = (result) => points.filter((point) => point === result).length
  return (
    `${games} games: +${count(1)} =${count(0.5)} -${count(0)}, Elo ${elo(mean).toFixed(0)} ` +
    `(${elo(mean - margin).toFixed(0)} to ${elo(mean + margin).toFixed(0)})`
  )
}

function runMatch([
  first,
  second,
  games = '200',
  limits = 'nodes 20000',
  workers = '3',
  seed = '0',
]) {
  const points = []
  const shared = {
    folders: [resolve(first), resolve(second)],
    limits,
    workers: Number(workers),
    pairs: Number(games) / 2,
    seed: Number(seed) * 100000,
  }
  for (let worker = 0; worker < shared.workers; worker++) {
    const thread = new Worker(fileURLToPath(import.meta.url), { workerData: { ...shared, worker } })
    thread.on('message', (point) => {
      points.push(point)
      if (points.length % 50 === 0 || points.length === Number(games)) console.log(describe(points))
    })
  }
}

if (isMainThread) runMatch(process.argv.slice(2))
else await playPairs(workerData)
