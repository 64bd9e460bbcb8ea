import { spawn } from 'node:child_process'
import { root } from './root.mjs'

/**
 * Runs a Node program to its end, with its output on this terminal.
 * @param {string[]} args
 */
export async function runNode(args) {
  const code = await exitCode(spawn(process.execPath, args, { cwd: root, stdio: 'inherit' }))
  if (code !== 0) throw new Error(`node ${args.join(' ')} ended with ${code}`)
}

/**
 * @param {import('node:child_process').ChildProcess} child
 * @returns {Promise<number>}
 */
export function exitCode(child) {
  return new Promise((resolve, reject) => {
    child.once('error', reject)
    child.once('exit', (code) => resolve(code ?? 1))
  })
}
