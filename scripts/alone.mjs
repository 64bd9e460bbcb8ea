import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

/**
 * Runs the work while no other process works under the same lock file: a start and a test run in
 * one folder must not build over each other.
 * @param {string} lock
 * @param {() => Promise<void>} work
 */
export async function alone(lock, work) {
  mkdirSync(dirname(lock), { recursive: true })
  if (!take(lock)) {
    console.log(`Waiting for the process that holds ${lock} …`)
    do await sleep(200)
    while (!take(lock))
  }
  try {
    await work()
  } finally {
    rmSync(lock, { force: true })
  }
}

/**
 * @param {string} lock
 * @returns {boolean}
 */
function take(lock) {
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' })
    return true
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') throw error
  }
  if (isHeld(lock)) return false
  rmSync(lock, { force: true })
  return take(lock)
}

/** @param {string} lock */
function isHeld(lock) {
  try {
    const owner = Number(readFileSync(lock, 'utf8'))
    // The owner creates the file before it writes its number.
    if (owner > 0) process.kill(owner, 0)
    return true
  } catch (error) {
    // Another user's process can't be asked, but it lives.
    return !['ENOENT', 'ESRCH'].includes(errorCode(error))
  }
}

/**
 * What the system calls a failure, such as "ENOENT".
 * @param {unknown} error
 */
function errorCode(error) {
  return error instanceof Error && 'code' in error ? String(error.code) : ''
}
