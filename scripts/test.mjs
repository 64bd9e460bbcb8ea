import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ensureChromium } from './chromium.mjs'
import { ensureInstalled } from './install.mjs'
import { root } from './root.mjs'
import { exitCode } from './run.mjs'

/** Every check of the project. The last line counts them: "N passed, N failed". */

/** @typedef {{ passed: number, failed: number }} Count */

const CHECKS = {
  format: ['node_modules/oxfmt/bin/oxfmt', '--check', '.'],
  lint: ['node_modules/oxlint/bin/oxlint', '--deny-warnings'],
  floors: ['scripts/floors.mjs'],
}

/** Slower than the others, so the unit tests run beside it. It goes on from what it found the last time. */
const TYPES = ['node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit', '--incremental']
const KNOWN_TYPES = ['--tsBuildInfoFile', '.cache/types.tsbuildinfo']

ensureInstalled()
const types = check('types', [...TYPES, ...KNOWN_TYPES])
const counts = [
  ...(await Promise.all(Object.entries(CHECKS).map(([name, args]) => check(name, args)))),
  await tests('unit'),
  await types,
  ensureChromium() ? await tests('browser') : { passed: 0, failed: 1 },
]
const passed = counts.reduce((sum, count) => sum + count.passed, 0)
const failed = counts.reduce((sum, count) => sum + count.failed, 0)
console.log(`${passed} passed, ${failed} failed`)
process.exitCode = failed === 0 ? 0 : 1

/**
 * @param {string} name
 * @param {string[]} args
 * @returns {Promise<Count>}
 */
async function check(name, args) {
  const child = spawn(process.execPath, args, { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text))
  const code = await exitCode(child)
  console.log(code === 0 ? `${name}: fine` : `${output}\n${name}: failed`)
  return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 }
}

/**
 * @param {'unit' | 'browser'} project
 * @returns {Promise<Count>}
 */
async function tests(project) {
  const folder = mkdtempSync(join(tmpdir(), 'qivora-tests-'))
  const report = join(folder, 'report.json')
  const args = ['run', '--project', project, '--reporter=default', '--reporter=json']
  const child = spawn(
    process.execPath,
    ['node_modules/vitest/vitest.mjs', ...args, `--outputFile.json=${report}`],
    { cwd: root, stdio: 'inherit' },
  )
  const code = await exitCode(child)
  const count = readCount(report)
  rmSync(folder, { recursive: true, force: true })
  // A file that can't even be loaded fails without a failed test.
  return code !== 0 && count.failed === 0 ? { ...count, failed: 1 } : count
}

/**
 * @param {string} report
 * @returns {Count}
 */
function readCount(report) {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'))
    return { passed: numPassedTests, failed: numFailedTests }
  } catch {
    return { passed: 0, failed: 0 }
  }
}
