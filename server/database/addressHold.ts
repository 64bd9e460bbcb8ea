import { createHash } from 'node:crypto'
import { realpathSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { close, isAnswered, listen } from './localSocket'

/**
 * Holds the address that stands for a folder among the processes that share a temporary folder.
 * Nothing when another has it.
 */
export async function holdAddress(folder: string): Promise<(() => Promise<void>) | undefined> {
  const address = addressOf(folder)
  for (;;) {
    const server = await listen(address)
    if (server) return () => close(server)
    if (!(await isLeftOver(address))) return undefined
    rmSync(address, { force: true })
  }
}

function addressOf(folder: string): string {
  const mark = createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16)
  const name = `qivora-${mark}.sock`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
}

/**
 * Whether the socket is that of a process that was killed. Servers that start at the same moment must
 * not take each other's for one: those refuse calls until they listen, and are younger.
 */
async function isLeftOver(address: string): Promise<boolean> {
  const found = birthOf(address)
  if (await isAnswered(address)) return false
  await sleep(100 + 200 * Math.random())
  return !(await isAnswered(address)) && birthOf(address) === found
}

/** Tells one socket from the next at the same address. */
function birthOf(address: string): bigint | undefined {
  return statSync(address, { bigint: true, throwIfNoEntry: false })?.ctimeNs
}
