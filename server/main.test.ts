/*
 * Runs a real server on a temporary folder, shared by the tests on file modes and reply headers.
 * The test of a full disk starts a second one in a subfolder, with made-up disk figures.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { type RunningServer, startServer } from './main'
import { readSettings } from './settings'

// Spied functions keep their real behaviour until a test overrides them, so `beforeAll` sees the
// real disk.
vi.mock('node:fs/promises', { spy: true })

const folder = mkdtempSync(join(tmpdir(), 'qivora-main-'))
let server: RunningServer

beforeAll(async () => {
  mkdirSync(join(folder, 'outbox'), { mode: 0o755 })
  // Written before the start with a mode others can read, so the test below also covers files
  // found there.
  writeFileSync(join(folder, 'secret'), 'of an earlier version'.repeat(2), { mode: 0o644 })
  server = await startServer(readSettings({ PORT: '0', DATA_DIR: folder }))
})

afterAll(async () => {
  await server.stop()
  rmSync(folder, { recursive: true, force: true })
})

it('says so when the files of a new database leave no room on the disk', async () => {
  const small = join(folder, 'small')
  const whole = await statfs('.')
  const free = (megabytes: number) => ({ ...whole, bavail: megabytes * 1024, bsize: 1024 })
  // The first reading finds 70 MB free, later ones 30 MB, as if the new files had taken the rest.
  const disk = vi.mocked(statfs).mockResolvedValueOnce(free(70)).mockResolvedValue(free(30))
  await expect(startServer(readSettings({ PORT: '0', DATA_DIR: small }))).rejects.toThrow(
    `the disk that holds ${small} is full`,
  )
  disk.mockRestore()
})

it('keeps other users of the machine out of its files, also of those that were there', () => {
  // The mask keeps the bits of group and others: 0o644 leaves 0o044 and is listed, 0o600 leaves 0.
  const open = readdirSync(folder).filter((name) => statSync(join(folder, name)).mode & 0o077)
  expect(open).toEqual([])
})

it('tells browsers to keep no answer, and proxies that they may keep the connection', async () => {
  const { headers } = await fetch(`${server.url}/api/users/me`)
  expect(headers.get('Cache-Control')).toBe('no-store')
  const seconds = Number(/\d+/.exec(headers.get('Keep-Alive') ?? ''))
  expect(seconds).toBeGreaterThan(60)
})
