import { spawn } from 'node:child_process'
import { endWithNpm } from './endWithNpm.mjs'
import { freePort } from './freePort.mjs'
import { ensureInstalled } from './install.mjs'
import { root } from './root.mjs'
import { exitCode, runNode } from './run.mjs'

/** The application with reload on change, and beside it the server, restarted on change. */

ensureInstalled()
endWithNpm()
await runNode(['wasm-engine/build.mjs']).catch(() => process.exit(1))
const apiPort = process.env.API_PORT ?? String(await freePort())
const env = { ...process.env, API_PORT: apiPort }
// The pages stand at Vite's address, not at the server's own.
const serverEnv = { PUBLIC_URL: 'http://localhost:5173', ...env, PORT: apiPort }

const children = [
  node(['node_modules/tsx/dist/cli.mjs', 'watch', 'server/main.ts'], serverEnv),
  node(['node_modules/vite/bin/vite.js', ...process.argv.slice(2)], env),
]
for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM'])) process.on(signal, endAll)
const firstToEnd = await Promise.race(children.map(exitCode))
endAll()
process.exitCode = firstToEnd

/**
 * @param {string[]} args
 * @param {NodeJS.ProcessEnv} environment
 */
function node(args, environment) {
  return spawn(process.execPath, args, { cwd: root, stdio: 'inherit', env: environment })
}

function endAll() {
  for (const child of children) child.kill()
}
