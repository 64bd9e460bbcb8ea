import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The first has no windows of its own to draw, which takes others nearly half of their time. */
const NAMES = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome',
]

/** By Debian's names. Older releases have only the second. */
const PACKAGES = ['chromium-headless-shell', 'chromium']

const MISSING =
  'No Chromium was found: install it (on Debian with "apt-get install chromium-headless-shell"), or set CHROMIUM to the path of Chromium or Chrome.'

/** The browser for the tests: the setting CHROMIUM, or one on the PATH. */
export function chromiumPath() {
  const path = findChromium()
  if (!path) throw new Error(MISSING)
  return path
}

/** Gets a browser from Debian's packages where there is none. Says what to do where that fails. */
export function ensureChromium() {
  if (findChromium()) return true
  installFromDebian()
  if (findChromium()) return true
  console.error(MISSING)
  return false
}

/**
 * The browser for a measurement, which ends with one sentence where none can be had: so this comes before
 * all else that it starts.
 */
export async function launchChromium() {
  if (!ensureChromium()) process.exit(1)
  // Not at the top: the tests look for the browser before any package is installed.
  const { chromium } = await import('playwright-core')
  return chromium.launch({ executablePath: chromiumPath() })
}

/** @returns {string | undefined} */
function findChromium() {
  const { CHROMIUM } = process.env
  if (CHROMIUM) return isExecutable(CHROMIUM) ? CHROMIUM : undefined
  const folders = (process.env.PATH ?? '').split(delimiter)
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name))).find(isExecutable)
}

function installFromDebian() {
  if (process.env.CHROMIUM || process.getuid?.() !== 0) return
  console.log('Installing Chromium …')
  const quiet = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], quiet)
  for (const name of PACKAGES) {
    spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', name], quiet)
    if (findChromium()) return
  }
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
