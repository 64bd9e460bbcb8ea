import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { holdAddress } from './addressHold'
import { close, isAnswered, listen } from './localSocket'

type Leave = () => Promise<void>

/** As long as a server that is being replaced may take to stop. */
const PATIENCE_MS = 15_000

/** Every system takes such a path for a socket, and cuts a much longer one without a word. */
const LONGEST_SOCKET_PATH = 100

/**
 * Keeps other servers out of a folder until the returned function is called or this process ends,
 * however it ends: the holds are local sockets, which the system closes with the process.
 */
export async function holdFolder(folder: string): Promise<Leave> {
  const deadline = Date.now() + PATIENCE_MS
  for (let isFirstTry = true; ; isFirstTry = false) {
    const leave = await enter(folder)
    if (leave) return leave
    if (Date.now() > deadline) {
      throw new Error(`Another server is using the data folder ${folder}.`)
    }
    if (isFirstTry) console.log(`A server is running in ${folder} already. Waiting for its end …`)
    await sleep(100 + 200 * Math.random())
  }
}

/**
 * The sockets inside the folder are the hold that counts. The address serves where a file system takes
 * no sockets, and keeps out servers of earlier versions, which know nothing else.
 */
async function enter(folder: string): Promise<Leave | undefined> {
  const leaveAddress = await holdAddress(folder)
  if (!leaveAddress) return undefined
  const leaveFolder = await holdInside(folder)
  if (!leaveFolder) {
    await leaveAddress()
    return undefined
  }
  return async () => {
    await leaveFolder()
    await leaveAddress()
  }
}

/**
 * Whoever wants in puts up a socket of its own and then calls all others: of two who come at once, at
 * least one hears the other. No name comes twice, so removing a dead socket never hits a living one.
 */
async function holdInside(folder: string): Promise<Leave | undefined> {
  const sockets = join(folder, 'running')
  const name = randomBytes(8).toString('hex')
  // The way to the data folder may be longer than that to a socket.
  const shortcut = join(tmpdir(), `qivora-${name}`)
  try {
    makeFolder(sockets)
    const server = await listenBehind(shortcut, sockets, name)
    const leave = async () => {
      rmSync(join(sockets, name), { force: true })
      if (server) await close(server)
    }
    if (!server || !(await hearsOthers(shortcut, name))) return leave
    await leave()
    return undefined
  } finally {
    rmSync(shortcut, { force: true })
  }
}

function makeFolder(path: string) {
  try {
    mkdirSync(path)
  } catch (error) {
    // Unless another server was here before.
    if (!existsSync(path)) throw error
  }
}

/** Nothing where the folder can't take a socket. */
async function listenBehind(shortcut: string, sockets: string, name: string) {
  const path = join(shortcut, name)
  if (path.length > LONGEST_SOCKET_PATH) return undefined
  try {
    symlinkSync(sockets, shortcut)
    return await listen(path)
  } catch {
    return undefined
  }
}

async function hearsOthers(folder: string, own: string): Promise<boolean> {
  for (const name of readdirSync(folder)) {
    if (name === own) continue
    if (await isAnswered(join(folder, name))) return true
    rmSync(join(folder, name), { force: true })
  }
  return false
}
