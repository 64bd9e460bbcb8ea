import { type ChildProcess, spawn } from 'node:child_process'
import { cpSync, mkdtempSync, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { TestProject } from 'vitest/node'
import { freePort } from '../../scripts/freePort.mjs'
import { root } from '../../scripts/root.mjs'
import { runNode } from '../../scripts/run.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    appUrl: string
    /** Where the server keeps its data, and the messages that nothing sends. */
    dataFolder: string
  }
}

/**
 * Serves the built application once for all browser tests, on a free port and over an empty data
 * folder. With APP_URL the tests use an application that already runs.
 */
export default async function serveApplication(project: Pick<TestProject, 'provide'>) {
  const running = process.env.APP_URL
  if (running) {
    project.provide('appUrl', running.replace(/\/$/, ''))
    project.provide('dataFolder', process.env.DATA_DIR ?? join(root, 'data'))
    return undefined
  }
  await runNode(['scripts/build.mjs'])
  const folder = takeBuild()
  const dataFolder = join(folder, 'data')
  const port = await freePort()
  const server = spawn(process.execPath, [join(folder, 'server/main.js')], {
    cwd: root,
    env: {
      ...process.env,
      NODE_ENV: 'production',
      PORT: String(port),
      DATA_DIR: dataFolder,
    },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  const appUrl = `http://localhost:${port}`
  await answers(appUrl, server)
  project.provide('appUrl', appUrl)
  project.provide('dataFolder', dataFolder)

  return async () => {
    const ended = new Promise((resolve) => server.once('exit', resolve))
    server.kill()
    await ended
    rmSync(folder, { recursive: true, force: true })
  }
}

/** A copy, so that a build started meanwhile doesn't pull the files from under the tests. */
function takeBuild(): string {
  const runs = join(root, '.cache')
  mkdirSync(runs, { recursive: true })
  const folder = mkdtempSync(join(runs, 'tests-'))
  for (const part of ['web', 'server']) {
    cpSync(join(root, 'dist', part), join(folder, part), { recursive: true })
  }
  return folder
}

async function answers(url: string, server: ChildProcess) {
  while (server.exitCode === null) {
    const reply = await fetch(url).catch(() => undefined)
    if (reply?.ok) return
    await sleep(100)
  }
  throw new Error(`The server ended with ${server.exitCode} before it answered.`)
}
