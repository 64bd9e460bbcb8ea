/*
 * Signs up one user on a test server, imports generated games in batches and times requests
 * against them. The first 1,000 games stay outside any collection and the rest go into one, so
 * that both kinds of list have something to find. The steps share this data and build on each
 * other: the lists need the finished import, and the deletion comes last because it takes the
 * collection away.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { START_FEN } from '@/core/board/position'
import type { Database } from '../server/database/database'
import { openEmbeddedDatabase } from '../server/database/embeddedDatabase'
import { openOutsideDatabase } from '../server/database/outsideDatabase'
import { TestServer, type TestUser } from '../tests/support/testServer'

/**
 * A large library: how long its import takes, and how long a user waits for each kind of list. Runs
 * on the embedded database, and on an empty outside one where BENCH_DATABASE_URL names it.
 */

const RECORDS = 20_000
const BATCH = 500

/**
 * The queries depend on RECORDS and `makeRecord`: page 1000 with 20 games each is the last of
 * 20,000, and a tag returns with every 50th game, so it has 400.
 */
const LISTS = {
  'first page': 'page_size=20',
  'last page': 'page_size=20&page=1000',
  'by title': 'page_size=20&sort=title_asc',
  'by last change': 'page_size=20&sort=updated_at_desc',
  'search, few hits': 'page_size=20&search=game%201234',
  'search, many hits': 'page_size=20&search=player&sort=title_desc',
  'by tag': 'page_size=20&tag=tag%207',
  'without a collection': 'page_size=20&uncategorized=true',
}

/** A game of 80 moves: both sides shuffle a rook, with a variation and a comment now and then. */
function makeRecord(index: number) {
  // Sixteen digits hold four moves, after which the rooks are home again; 20 repeats make the 80
  // moves.
  const moves = Array.from({ length: 20 }, () => '0908000108090100').join('')
  const moveTree = [
    `[DhtmlXQ_fen]${START_FEN}[/DhtmlXQ_fen]`,
    `[DhtmlXQ_movelist]${moves}[/DhtmlXQ_movelist]`,
    `[DhtmlXQ_move_0_1_1]7747[/DhtmlXQ_move_0_1_1]`,
    `[DhtmlXQ_comment0]${index}[/DhtmlXQ_comment0]`,
  ].join('\n')
  const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }
  return {
    title: `Game ${(index * 7919) % RECORDS}`,
    red_player: `Player ${index % 300}`,
    black_player: `Player ${index % 301}`,
    tags: [`tag ${index % 50}`],
    content: { v: 2, moveTree, ptr },
  }
}

/**
 * Takes a function, not a promise, so that the clock runs before the work begins.
 */
async function milliseconds(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return Math.round(performance.now() - start)
}

async function importRecords(user: TestUser, from: number, to: number, collection_id?: string) {
  for (let at = from; at < to; at += BATCH) {
    // The index counts on from `at`, so the second import continues at game 1000 instead of
    // repeating the first. `Math.min` shortens the last batch when the range isn't a multiple of
    // 500.
    const records = Array.from({ length: Math.min(BATCH, to - at) }, (_, index) =>
      makeRecord(at + index),
    )
    const { code } = await user.post('/game-records/batch-create', {
      records,
      collection_id,
      dedupe: true,
    })
    // A refused batch ends the run, as the later times would be those of a smaller library.
    if (code !== 0) throw new Error('The import was refused.')
  }
}

async function measure(name: string, database: Database) {
  const server = await TestServer.over(database)
  const user = await server.signUp()
  const { data: folder } = await user.post<{ id: string }>('/collections/create', { title: 'all' })
  const print = (what: string, time: number) =>
    console.log(`${String(time).padStart(7)} ms  ${what}`)

  console.log(name)
  print('import of 1,000 games', await milliseconds(() => importRecords(user, 0, 1000)))
  const rest = await milliseconds(() => importRecords(user, 1000, RECORDS, folder.id))
  print(`import of ${RECORDS - 1000} more`, rest)
  // The collection holds 19,000 games, or 190 pages of 100, so page 95 lies in the middle. Its id
  // is known only now, which keeps this query out of LISTS.
  const lists = {
    ...LISTS,
    'manual order, middle': `page_size=100&page=95&collection_id=${folder.id}`,
  }
  for (const [what, query] of Object.entries(lists)) {
    const path = `/game-records/list?${query}`
    // The first request isn't timed; the printed time is that of a repeated one.
    await user.get(path)
    print(`list: ${what}`, await milliseconds(() => user.get(path)))
  }
  const index = `/collections/items-index?id=${folder.id}&owner_only=true`
  print('index of a collection', await milliseconds(() => user.get(index)))
  const deletion = { id: folder.id, delete_records: true }
  print('deletion of it all', await milliseconds(() => user.post('/collections/delete', deletion)))
  await server.stop()
}

const folder = mkdtempSync(join(tmpdir(), 'qivora-bench-'))
await measure('Embedded database', await openEmbeddedDatabase(folder))
rmSync(folder, { recursive: true, force: true })

const outside = process.env.BENCH_DATABASE_URL
if (outside) await measure('Outside database', openOutsideDatabase(outside))
