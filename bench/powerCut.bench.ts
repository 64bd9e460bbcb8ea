/*
 * Saves random games in a live database while a watcher counts down the writes to the next cut. At
 * zero it copies the live folder and notes each game's confirmed saves. The copies are opened only
 * after the run, and their rows are compared with these notes.
 */
import { randomBytes, randomInt } from 'node:crypto'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openEmbeddedDatabase } from '../server/database/embeddedDatabase'
import { sql } from '../server/database/sql'
import { UnflushedWrites } from '../tests/support/powerCut'

/**
 * Cuts the power again and again while games are saved in the embedded database, each time in the middle
 * of a write, and looks whether it opens again with all that it had confirmed.
 */

const CUTS = 12
const GAMES = 20

interface Cut {
  folder: string
  /** How often each game had been saved. */
  saves: number[]
}

const folder = mkdtempSync(join(tmpdir(), 'qivora-power-'))
const live = join(folder, 'live')
mkdirSync(live)
const saves = Array<number>(GAMES).fill(0)
const cuts: Cut[] = []
/**
 * Infinity stays Infinity when counted down, so creating the table and its rows causes no cut, and
 * the callback can't reach `unflushed` before it is assigned.
 */
let writesLeft = Infinity

const unflushed = await UnflushedWrites.watch(() => {
  if (--writesLeft > 0) return
  writesLeft = randomInt(1, 3000)
  if (cuts.length === CUTS) return
  const copy = join(folder, String(cuts.length))
  cuts.push({ folder: copy, saves: [...saves] })
  unflushed.copyAfterCut(live, copy, () => randomInt(2) === 0)
})
const database = await openEmbeddedDatabase(live)
await database.script('CREATE TABLE games (id integer PRIMARY KEY, saves integer, content text)')
for (const id of saves.keys()) await database.rows(sql`INSERT INTO games VALUES (${id}, 0, '')`)

writesLeft = 1
const start = performance.now()
let count = 0
while (cuts.length < CUTS) {
  const id = randomInt(GAMES)
  const content = randomBytes(randomInt(20_000)).toString('hex')
  await database.rows(
    sql`UPDATE games SET saves = ${saves[id] + 1}, content = ${content} WHERE id = ${id}`,
  )
  // Raised only once the update is answered, so a cut in its midst notes the old count.
  saves[id]++
  if (++count % 200 === 0) await database.reclaim()
}
const seconds = (performance.now() - start) / 1000
console.log(`${count} saves, ${Math.round(count / seconds)} a second`)
await database.close()
unflushed.end()

for (const cut of cuts) console.log(await describeLoss(cut))
rmSync(folder, { recursive: true, force: true })

async function describeLoss(cut: Cut): Promise<string> {
  try {
    const opened = await openEmbeddedDatabase(cut.folder)
    const rows = await opened.rows<{ saves: number }>(sql`SELECT saves FROM games ORDER BY id`)
    await opened.close()
    // The ids run from 0, so the ordered rows line up with `saves`. A cut may keep a save not yet
    // confirmed: 5 noted and 6 found is 0 lost, 5 and 3 is 2, and a missing row loses all 5.
    const lost = cut.saves.map((confirmed, id) => Math.max(0, confirmed - (rows[id]?.saves ?? 0)))
    return `opens again, ${lost.reduce((sum, some) => sum + some)} confirmed saves are lost`
  } catch (error) {
    return `doesn't open again: ${error}`
  }
}
