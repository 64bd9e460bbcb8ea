import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { ensureInstalled } from './install.mjs'
import { root } from './root.mjs'
import { runNode } from './run.mjs'

/** Runs the measurements under bench/: all of them, or those whose names hold a given word. */

ensureInstalled()
const words = process.argv.slice(2)
const folder = join(root, 'bench')
const files = (existsSync(folder) ? readdirSync(folder) : [])
  .filter((file) => /\.bench\.(mjs|ts)$/.test(file))
  .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
  .toSorted()
for (const file of files) {
  console.log(`\n${file}`)
  // What went wrong stands above.
  await runNode(['--import', 'tsx', join('bench', file)]).catch(() => (process.exitCode = 1))
}
if (files.length === 0) console.log('No measurement matches.')
