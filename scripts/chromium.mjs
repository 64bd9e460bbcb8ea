import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { root } from './root.mjs'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome']

/**
 * The browser for the tests: the setting CHROMIUM, a browser on the PATH, or the one that the test
 * tool downloaded.
 * @returns {Promise<string | undefined>}
 */
export async function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  const installed = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)))
  const found = installed.find(isExecutable)
  if (found) return found
  const { chromium } = await import('playwright-core')
  const downloaded = chromium.executablePath()
  return existsSync(downloaded) ? downloaded : undefined
}

/** Gets a browser where there is none. Says in one sentence what to do where that fails. */
export async function ensureChromium() {
  if (await findChromium()) return true
  console.log('Installing Chromium for the browser tests …')
  installFromDebian()
  if (await findChromium()) return true
  spawnSync(process.execPath, ['node_modules/playwright-core/cli.js', 'install', 'chromium'], {
    cwd: root,
    stdio: 'ignore',
  })
  if (await findChromium()) return true
  console.error(
    'No Chromium was found: install Chromium or Chrome, or set CHROMIUM to the path of one.',
  )
  return false
}

function installFromDebian() {
  if (process.getuid?.() !== 0) return
  const quiet = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], quiet)
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], quiet)
}

/** @param {string} file */
function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
