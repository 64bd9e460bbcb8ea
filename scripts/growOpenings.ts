/**
 * Lets the engine answer further opening positions, for the table that the server knows by heart:
 *   npx tsx scripts/growOpenings.ts SECONDS [THREADS=1] [GAMES]
 * GAMES is a file of played games, a line of coordinate moves each. Positions that came up in more than
 * one of them go first, then those to which the best known answers lead. Every run goes on where the
 * last one ended.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { brotliCompressSync } from 'node:zlib'
import { makeMoveByUci } from '@/core/board/moves'
import { oppositeSide } from '@/core/board/pieces'
import { START_FEN, boardToFen, fenToBoard, fenToTurn } from '@/core/board/position'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import { turnFen, turnMove } from '@/core/kestrune/position/mirror'
import { type BookMove, book, bookKey } from '../server/openings/openingBook'
import { openings } from '../server/openings/openings'
import { BUILDS, openEngine } from '../wasm-engine/nodeEngine.mjs'

const file = fileURLToPath(new URL('../server/openings/packedAnswers.ts', import.meta.url))
/** Every position is searched alike, so that their scores can be compared. */
const SEARCH = 'go nodes 150000'
const LINES = 5
/** What falls so far behind the best answer is a mistake. */
const CLOSE = 100
const SAVE_EVERY = 200

const HEAD = `/**
 * What the engine answers in openings, as base64 of packed text. Made by scripts/growOpenings.ts, at
 * first from the positions of played games: their licence is in LICENSE-records.txt.
 */
`

const [seconds = '60', threads = '1', gamesFile] = process.argv.slice(2)

function play(fen: string, move: string): string {
  return boardToFen(makeMoveByUci(fenToBoard(fen), move), oppositeSide(fenToTurn(fen)))
}

function readGames(): string[][] {
  const played = gamesFile === undefined ? [] : readFileSync(gamesFile, 'utf8').split('\n')
  const taught = openings.map(({ moves }) => stepList2nodeList(moves.split(' ')).slice(1))
  // What is taught counts as played twice.
  return [...taught, ...taught, ...played.filter(Boolean).map((line) => line.split(' '))]
}

/** The positions of the games that came up more than once, the most frequent ones first. */
function listPlayed(): string[] {
  const counts = new Map<string, number>()
  for (const game of readGames()) {
    let fen = START_FEN
    for (const move of game) {
      const key = bookKey(fen)
      counts.set(key, (counts.get(key) ?? 0) + 1)
      fen = play(fen, move)
    }
  }
  const repeated = [...counts].filter(([, count]) => count > 1)
  return repeated.toSorted((a, b) => b[1] - a[1]).map(([key]) => key)
}

/** Goes on from the start along the known answers, the best ones first, to where they end. */
function* followAnswers(): Generator<string> {
  const seen = new Set<string>()
  let row = [bookKey(START_FEN)]
  while (row.length > 0) {
    const next: string[] = []
    for (const key of row) {
      if (seen.has(key)) continue
      seen.add(key)
      if (!book.has(key)) yield key
      for (const { move } of book.get(key) ?? []) next.push(bookKey(play(key, move)))
    }
    row = next
  }
}

function* listMissing(): Generator<string> {
  for (const key of listPlayed()) if (!book.has(key)) yield key
  yield* followAnswers()
}

function readLines(output: string[]): BookMove[] {
  const lines = new Map<string, BookMove>()
  for (const line of output) {
    const [, number, score] = /multipv (\d+) score cp (-?\d+)/.exec(line) ?? []
    const [, move] = / pv (\w+)/.exec(line) ?? []
    if (number && score && move) lines.set(number, { move, score: Number(score) })
  }
  return bestFirst([...lines.values()])
}

/**
 * A search that ends between two depths leaves lines of both. A move may stand in two of them, and the
 * upper one is newer.
 */
function bestFirst(lines: readonly BookMove[]): BookMove[] {
  const moves = lines
    .filter(({ move }, place) => lines.findIndex((line) => line.move === move) === place)
    .toSorted((a, b) => b.score - a.score)
  return moves.filter(({ score }) => score >= moves[0].score - CLOSE)
}

/** Where the board is its own mirror, a move and its twin are worth the same. */
function evenOut(key: string, moves: BookMove[]): BookMove[] {
  if (!turnFen(key).startsWith(key)) return moves
  const scores = new Map<string, number>()
  for (const { move, score } of moves) {
    for (const twin of [move, turnMove(move)]) {
      scores.set(twin, Math.max(score, scores.get(twin) ?? score))
    }
  }
  // Of two twins, books name the one on Red's right-hand side.
  return [...scores]
    .map(([move, score]) => ({ move, score }))
    .toSorted((a, b) => b.score - a.score || b.move.localeCompare(a.move))
}

function save(): void {
  const lines = [...book].map(([key, moves]) =>
    [key, ...evenOut(key, bestFirst(moves)).map(({ move, score }) => `${move}${score}`)].join(' '),
  )
  const packed = brotliCompressSync(lines.toSorted().join('\n')).toString('base64')
  writeFileSync(file, `${HEAD}export const packedAnswers =\n  '${packed}'\n`)
}

const end = Date.now() + Number(seconds) * 1000
const player = await openEngine(join(BUILDS, 'multi_simd'))
await player.ask(
  [`setoption name Threads value ${threads}`, `setoption name MultiPV value ${LINES}`, 'isready'],
  'readyok',
)
let added = 0
for (const key of listMissing()) {
  if (Date.now() > end) break
  player.engine.sendCommand('ucinewgame')
  const moves = readLines(await player.search(`fen ${key}`, SEARCH))
  if (moves.length > 0) book.set(key, moves)
  if (moves.length > 0 && ++added % SAVE_EVERY === 0) save()
}
player.engine.terminate()
save()
console.log(`${added} positions more, ${book.size} in all`)
