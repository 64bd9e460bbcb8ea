import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { freePort } from '../scripts/freePort.mjs'
import { root } from '../scripts/root.mjs'
import { runNode } from '../scripts/run.mjs'

/**
 * The application as it is now, built and served. With BENCH_BEFORE, the folder of another copy of this project that
 * has been built, that copy comes first: times on a busy machine only tell something beside each other.
 * @returns {Promise<{ name: string, url: string }[]>}
 */
export async function serveBuilds() {
  await runNode(['scripts/build.mjs'])
  const { BENCH_BEFORE } = process.env
  const now = { name: BENCH_BEFORE ? 'now' : '', url: await serve(root) }
  return BENCH_BEFORE ? [{ name: 'before', url: await serve(resolve(BENCH_BEFORE)) }, now] : [now]
}

/**
 * The server ends with this process, however that ends.
 * @param {string} folder
 */
async function serve(folder) {
  const program = join(folder, 'dist/server/main.js')
  if (!existsSync(program)) throw new Error(`Nothing is built in ${folder}`)
  const dataFolder = mkdtempSync(join(tmpdir(), 'qivora-bench-'))
  const port = await freePort()
  const server = spawn(process.execPath, [program], {
    env: { ...process.env, NODE_ENV: 'production', PORT: String(port), DATA_DIR: dataFolder },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  server.unref()
  process.once('exit', () => {
    server.kill('SIGKILL')
    rmSync(dataFolder, { recursive: true, force: true })
  })
  const url = `http://localhost:${port}`
  while (!(await fetch(url).catch(() => null))?.ok) {
    if (server.exitCode !== null) process.exit(1)
    await sleep(100)
  }
  return url
}

/**
 * The middle one, and between which the inner half lies.
 * @param {number[]} values
 */
export function spread(values) {
  const sorted = values.toSorted((a, b) => a - b)
  const at = (/** @type {number} */ share) => sorted[Math.round(share * (sorted.length - 1))] ?? NaN
  return { median: at(0.5), low: at(0.25), high: at(0.75) }
}
