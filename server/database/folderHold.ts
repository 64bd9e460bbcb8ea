import { createHash } from 'node:crypto'
import { realpathSync, rmSync, statSync } from 'node:fs'
import { type Server, connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

/** As long as a server that is being replaced may take to stop. */
const PATIENCE_MS = 15_000

/**
 * Keeps other processes out of a folder until the returned function is called or this process
 * ends, however it ends: the hold is a local socket, which the system closes with the process.
 */
export async function holdFolder(folder: string): Promise<() => Promise<void>> {
  const address = socketAddress(folder)
  const deadline = Date.now() + PATIENCE_MS
  for (;;) {
    const server = await listen(address)
    if (server) return () => new Promise((resolve) => server.close(() => resolve()))
    if (await isLeftOver(address)) {
      rmSync(address, { force: true })
    } else if (Date.now() > deadline) {
      throw new Error(`Another server is using the data folder ${folder}.`)
    } else {
      await sleep(200)
    }
  }
}

/** Not in the folder itself, whose path may be longer than a socket's may be. */
function socketAddress(folder: string): string {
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

function listen(address: string): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => socket.destroy())
    server.unref()
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(undefined) : reject(error),
    )
    server.listen(address, () => resolve(server))
  })
}

function isAnswered(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address)
    socket.once('connect', () => {
      socket.destroy()
      resolve(true)
    })
    socket.once('error', () => resolve(false))
  })
}
