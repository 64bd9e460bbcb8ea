/**
 * Lets a build play against itself and writes down the quiet positions that came up, with what the
 * search thought of them and how the game ended:
 *   node wasm-engine/tuning/selfplay.mjs BUILD OUTPUT SECONDS [limits="nodes 2000"] [seed=0]
 * Run one process for each core to use, with different seeds. train.mjs reads the files. Some games
 * begin in an ending: those that begin at the start seldom get there before they are decided.
 */
import { closeSync, openSync, writeSync } from 'node:fs'
import { resolve } from 'node:path'
import { randomEnding } from './endings.mjs'
import { RECORD, createRandom, playOn, readBoard, startBoard } from './game.mjs'
import { createPlayer } from './player.mjs'

const LONGEST = 240
const CLEARLY_WON = 1500
const CLOSE_TO_BEST = 120
/** One game in so many begins in an ending. */
const ENDING_EVERY = 3

function encode(board, blackToMove, score) {
  const record = Buffer.alloc(RECORD)
  for (let i = 0; i < 45; i++) record[i] = board[i * 2] | (board[i * 2 + 1] << 4)
  record[45] = blackToMove ? 1 : 0
  record.writeInt16LE(score, 47)
  return record
}

/** Leaves the known paths with moves that aren't plain blunders, else all games look alike. */
function chooseOpening(player, random) {
  const moves = []
  const plies = 4 + random(9)
  player.run('setoption name MultiPV value 60')
  while (moves.length < plies) {
    player.run(`position startpos moves ${moves.join(' ')}`)
    const lines = player.run('go depth 2').filter((line) => line.startsWith('info depth 2 '))
    const options = lines.map((line) => ({
      move: line.split(' pv ')[1]?.split(' ')[0],
      score: Number(line.match(/ cp (-?\d+)/)?.[1] ?? NaN),
    }))
    const close = options.filter(({ score }) => score >= options[0].score - CLOSE_TO_BEST)
    if (close.length === 0) break
    moves.push(close[random(close.length)].move)
  }
  player.run('setoption name MultiPV value 1')
  return moves
}

/** Where a game begins, in the engine's words and as a board, and the moves that are made already. */
function chooseStart(player, random) {
  if (random(ENDING_EVERY) === 0) {
    const rows = randomEnding(player, random)
    return { start: `fen ${rows} w`, board: readBoard(rows), moves: [] }
  }
  const moves = chooseOpening(player, random)
  const board = startBoard()
  for (const move of moves) playOn(board, move)
  return { start: 'startpos', board, moves }
}

function playGame(player, random, limits) {
  const { start, board, moves } = chooseStart(player, random)
  const records = []
  let redPoints = 1
  let decided = 0
  while (moves.length < LONGEST) {
    const blackToMove = moves.length % 2 === 1
    const verdict = player.judge(moves, start)
    if (verdict !== 'open') {
      if (verdict !== 'drawn') redPoints = (verdict === 'won') === blackToMove ? 0 : 2
      break
    }
    const { move, score } = player.choose(moves, limits, start)
    const forRed = blackToMove ? -score : score
    decided = Math.abs(score) >= CLEARLY_WON ? decided + 1 : 0
    if (decided >= 3) {
      redPoints = forRed > 0 ? 2 : 0
      break
    }
    const record = encode(board, blackToMove, score)
    const captured = playOn(board, move)
    if (captured === 0 && Math.abs(score) < CLEARLY_WON) records.push(record)
    moves.push(move)
  }
  for (const record of records) record[46] = record[45] === 1 ? 2 - redPoints : redPoints
  return records
}

async function run([build, output, seconds, limits = 'nodes 2000', seed = '0']) {
  const player = await createPlayer(resolve(build))
  const random = createRandom(Number(seed) + 1)
  const file = openSync(output, 'a')
  const end = Date.now() + Number(seconds) * 1000
  let positions = 0
  let games = 0
  while (Date.now() < end) {
    const records = playGame(player, random, limits)
    if (records.length > 0) writeSync(file, Buffer.concat(records))
    positions += records.length
    games++
  }
  closeSync(file)
  console.log(`${games} games, ${positions} positions`)
}

await run(process.argv.slice(2))
