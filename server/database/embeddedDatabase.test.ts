/*
 * Tests the embedded database on real files: what survives a kill or a power cut, what an unusable
 * folder reports, how disk space and query plans fare after reclaim, and who may enter a folder.
 * Programs given as text run in child processes, because a kill has to end the whole process that
 * holds the folder. Some tests use the shared folder itself and others a subfolder, so each has to
 * give up its hold before the next one needs the same place.
 */
import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  rmSync,
  rmdirSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, expect, it, vi } from 'vitest'
import { UnflushedWrites } from '../../tests/support/powerCut'
import { openEmbeddedDatabase, openMemoryDatabase } from './embeddedDatabase'
import { holdFolder } from './folderHold'
import { sql } from './sql'

const folder = mkdtempSync(join(tmpdir(), 'qivora-database-'))

/** Who waits for a folder says so. */
const log = vi.spyOn(console, 'log').mockReturnValue()

afterAll(() => rmSync(folder, { recursive: true, force: true }))

/** Writes rows without end, and names each once the database has confirmed it. */
const WRITER = `
  import { openEmbeddedDatabase } from ${JSON.stringify(new URL('./embeddedDatabase.ts', import.meta.url))}
  import { sql } from ${JSON.stringify(new URL('./sql.ts', import.meta.url))}
  const database = await openEmbeddedDatabase(${JSON.stringify(folder)})
  await database.script('CREATE TABLE notes (id integer)')
  for (let id = 1; ; id++) {
    await database.rows(sql\`INSERT INTO notes VALUES (\${id})\`)
    console.log(id)
  }
`

/** Holds the folder until it is killed. */
const holder = (held: string) => `
  import { holdFolder } from ${JSON.stringify(new URL('./folderHold.ts', import.meta.url))}
  await holdFolder(${JSON.stringify(held)})
  console.log('held')
  setInterval(() => {}, 1000)
`

/**
 * Runs the text as an ES module, with tsx loaded so that it can import the TypeScript sources. Its
 * output is piped because the tests take their cue from the printed lines, while its errors go
 * straight to the terminal.
 */
const inOtherProcess = (program: string, environment: NodeJS.ProcessEnv = {}) =>
  spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '--eval', program], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, ...environment },
  })

it('keeps every confirmed row when its process is killed, and opens again', async () => {
  // What a first start leaves that was cut short.
  mkdirSync(join(folder, 'database.new'))
  writeFileSync(join(folder, 'database.new', 'PG_VERSION'), 'half')

  const writer = inOtherProcess(WRITER)
  let confirmed = 0
  for await (const line of createInterface(writer.stdout)) {
    confirmed = Number(line)
    // Lines already in the pipe are still read after the kill, so confirmed may end above 40.
    if (confirmed === 40) writer.kill('SIGKILL')
  }

  const database = await openEmbeddedDatabase(folder)
  const [{ count }] = await database.rows<{ count: number }>(
    sql`SELECT count(*)::integer AS count FROM notes`,
  )
  expect(confirmed).toBeGreaterThanOrEqual(40)
  // There may be one row more than was named: the kill can fall between the insert and the
  // printing of its number.
  expect(count).toBeGreaterThanOrEqual(confirmed)

  await database.close()
})

it('keeps every confirmed row when the power fails, from the first moment on', async () => {
  const [place, rest] = [join(folder, 'power'), join(folder, 'rest')]
  mkdirSync(place)
  const unflushed = await UnflushedWrites.watch()
  const database = await openEmbeddedDatabase(place)
  await database.script('CREATE TABLE notes (id integer)')
  await database.rows(sql`INSERT INTO notes VALUES (1)`)
  // Copied while the database is still open, so that nothing written on closing can help the row
  // to survive.
  unflushed.copyAfterCut(place, rest, () => false)
  unflushed.end()
  await database.close()

  // Another number means that the library can't read what users have: bring that over first.
  expect(readFileSync(join(rest, 'database', 'PG_VERSION'), 'utf8').trim()).toBe('18')
  const again = await openEmbeddedDatabase(rest)
  expect(await again.rows(sql`SELECT id FROM notes`)).toEqual([{ id: 1 }])
  await again.close()
})

it('says so when its data was written by another version', async () => {
  const place = join(folder, 'older')
  // Since the database folder exists, no new files are made, and the version check refuses 17
  // before the engine starts.
  mkdirSync(join(place, 'database'), { recursive: true })
  writeFileSync(join(place, 'database', 'PG_VERSION'), '17\n')
  await expect(openEmbeddedDatabase(place)).rejects.toThrow('another version')
})

it('opens a backup that left out empty folders, and tells what is wrong with a damaged one', async () => {
  const place = join(folder, 'backup')
  mkdirSync(place)
  await (await openEmbeddedDatabase(place)).close()
  // Takes away the folders that openFound has to put back before PostgreSQL starts, and also the
  // empty one for the sockets, which the next hold makes again.
  for (const path of readdirSync(place, { recursive: true, encoding: 'utf8' })) {
    const found = join(place, path)
    if (statSync(found).isDirectory() && readdirSync(found).length === 0) rmdirSync(found)
  }
  await (await openEmbeddedDatabase(place)).close()

  writeFileSync(join(place, 'database', 'global', 'pg_control'), 'torn')
  // A dot doesn't match a line break, so the cause has to name the file on the first line and the
  // advice has to follow on the next.
  await expect(openEmbeddedDatabase(place)).rejects.toThrow(/pg_control.+\n.+backup/)
})

it('uses the space of what was replaced, in tables and logs', async () => {
  const place = join(folder, 'saves')
  mkdirSync(place)
  const database = await openEmbeddedDatabase(place)
  await database.script('CREATE TABLE games (content text NOT NULL)')
  await database.rows(sql`INSERT INTO games VALUES ('')`)
  const saveOften = async () => {
    for (let count = 0; count < 100; count++) {
      // Random content, so that compression can't hide the growth. Each text has 300,000
      // characters, so a round of 100 updates writes about 30 MB, and every update leaves a dead
      // copy of the row behind.
      const content = randomBytes(150_000).toString('hex')
      await database.rows(sql`UPDATE games SET content = ${content}`)
    }
    await database.reclaim()
  }
  // Counts every file below the data folder, so logs that pile up show as well as tables that
  // swell.
  const size = () =>
    readdirSync(place, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .reduce((sum, entry) => sum + statSync(join(entry.parentPath, entry.name)).size, 0)
  // The first round lets tables and logs grow to their working size. The second writes as much
  // again and may add less than a fifth, which works only if the old space is reused.
  await saveOften()
  const before = size()
  await saveOften()
  expect(size() / before).toBeLessThan(1.2)
  await database.close()
})

it('finds the first page of a long list without sorting it all', async () => {
  const database = await openMemoryDatabase()
  // Each of the 1000 days gets 20 rows, so the first 50 rows lie within three days and the index
  // on day leads to them quickly.
  await database.script(`
    CREATE TABLE games (id integer, kind text, day integer);
    CREATE INDEX ON games (day);
    INSERT INTO games SELECT id, 'game', id % 1000 FROM generate_series(1, 20000) AS id`)
  // Gathers the statistics that show the planner that every row is of the same kind. Without them
  // it may expect few matches and choose to sort them all.
  await database.reclaim()
  const plan = await database.rows(
    sql`EXPLAIN SELECT id FROM games WHERE kind = 'game' ORDER BY day, id LIMIT 50`,
  )
  expect(JSON.stringify(plan)).toContain('Index Scan')
  await database.close()
})

it('lets a second server wait until the first has left the folder', async () => {
  const events: string[] = []
  const leave = await holdFolder(folder)
  // Not awaited, so that both want the folder at once. The event is noted as soon as the wait is
  // over, whatever its outcome.
  const second = holdFolder(folder).finally(() => events.push('second enters'))
  await sleep(300)
  // Noted before the folder is given up, since the second may enter while leave is still running.
  events.push('first leaves')
  await leave()
  // Waits for the second hold and gives it up at once, which leaves the shared folder free for
  // later tests.
  await (
    await second
  )()
  expect(events).toEqual(['first leaves', 'second enters'])
})

it('keeps out a server that has another temporary folder, as in another container', async () => {
  // These 160 characters alone exceed the longest socket path, so the hold has to go through the
  // shortcut in the temporary folder.
  const shared = join(folder, 'long'.repeat(40))
  const temporary = join(folder, 'tmp')
  for (const path of [shared, temporary]) mkdirSync(path)
  // With another TMPDIR the two processes derive different addresses for the same folder, and only
  // the sockets inside it can keep them apart.
  const other = inOtherProcess(holder(shared), { TMPDIR: temporary })
  await once(other.stdout, 'data')

  // The test before this one has logged the same message, which would satisfy the wait below too
  // early.
  log.mockClear()
  const entering = holdFolder(shared)
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith(expect.stringContaining('already')))
  other.kill('SIGKILL')
  await (
    await entering
  )()
})

it('lets only one of two servers in that start at once after another was killed', async () => {
  const killed = inOtherProcess(holder(folder))
  // Killed once it has the hold, so its sockets stay behind with nobody listening, and both
  // visitors come upon them.
  killed.stdout.once('data', () => killed.kill('SIGKILL'))
  await once(killed, 'exit')

  // Counts the visitors inside. If both got in, the second would raise it to 2 and fail, and the
  // pause in between makes such an overlap likely to show.
  let inside = 0
  const visit = async () => {
    const leave = await holdFolder(folder)
    inside += 1
    expect(inside).toBe(1)
    await sleep(300)
    inside -= 1
    await leave()
  }
  await Promise.all([visit(), visit()])
})
