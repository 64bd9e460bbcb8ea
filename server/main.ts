import { once } from 'node:events'
import { existsSync, realpathSync } from 'node:fs'
import { type Server, createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { getRequestListener } from '@hono/node-server'
import { errorMessage } from '@/core/errorMessage'
import { describeSending } from './accounts/messenger'
import { createApp } from './app'
import { prepareDataFolder } from './dataFolder'
import type { Database } from './database/database'
import { openEmbeddedDatabase } from './database/embeddedDatabase'
import { migrate } from './database/migrate'
import { openOutsideDatabase, reachOutsideDatabase } from './database/outsideDatabase'
import { hasRoom } from './database/room'
import { tidyRegularly } from './database/tidy'
import { publishFeatured } from './featured/publishFeatured'
import { Refusal } from './http/reply'
import { createServices } from './services'
import { type Settings, readSettings } from './settings'

export interface RunningServer {
  url: string
  /** Answers what was asked already, then closes the database. */
  stop(): Promise<void>
}

/** How long requests may take to end once the server stops. */
const FAREWELL_MS = 10_000

/**
 * Longer than reverse proxies keep a connection that they don't use: one that closes just when the next
 * request comes fails it.
 */
const IDLE_MS = 150_000

export async function startServer(settings: Settings = readSettings()): Promise<RunningServer> {
  prepareDataFolder(settings.dataFolder)
  const database = await openDatabase(settings)
  try {
    await migrate(database)
    await publishFeatured(database)
    const app = createApp(createServices(settings, database), findWebFolder())
    const server = createServer({ keepAliveTimeout: IDLE_MS }, getRequestListener(app.fetch))
    const port = await listen(server, settings)
    const stopTidying = tidyRegularly(database, settings.dataFolder)
    return {
      url: settings.publicUrl ?? `http://localhost:${port}`,
      async stop() {
        await stopTidying()
        await closeServer(server)
        await database.close()
      },
    }
  } catch (error) {
    await database.close()
    // The files of a new database may take what room there was.
    const isFull = error instanceof Refusal && error.wording === 'diskFull'
    throw isFull ? fullDisk(settings.dataFolder) : error
  }
}

async function openDatabase({ databaseUrl, dataFolder }: Settings): Promise<Database> {
  if (!databaseUrl) {
    if (!(await hasRoom(dataFolder, 'change'))) throw fullDisk(dataFolder)
    return openEmbeddedDatabase(dataFolder)
  }
  await reachOutsideDatabase(databaseUrl)
  return openOutsideDatabase(databaseUrl)
}

function fullDisk(folder: string): Error {
  return new Error(`the disk that holds ${folder} is full. Make room there first.`)
}

/** The built application lies beside the built server; from its sources it has only the plain files. */
function findWebFolder(): string {
  const [built, plain] = ['../web', '../public'].map((path) =>
    fileURLToPath(new URL(path, import.meta.url)),
  )
  return existsSync(built) ? built : plain
}

async function listen(server: Server, { host, port }: Settings): Promise<number> {
  server.listen(port, host)
  await once(server, 'listening').catch((error: unknown) => {
    if (!isPortTaken(error)) throw error
    throw new Error(`port ${port} is in use. Set PORT to another.`)
  })
  const address = server.address()
  return isNetworkAddress(address) ? address.port : port
}

function isPortTaken(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
}

function isNetworkAddress(address: AddressInfo | string | null): address is AddressInfo {
  return typeof address === 'object' && address !== null
}

async function closeServer(server: Server) {
  const closed = once(server, 'close')
  server.close()
  server.closeIdleConnections()
  // Those that still answer close right after.
  server.keepAliveTimeout = 1
  const impatience = setTimeout(() => server.closeAllConnections(), FAREWELL_MS)
  await closed
  clearTimeout(impatience)
}

/** Started as a program, and not loaded by another module. */
function isProgram(): boolean {
  const program = process.argv[1]
  return program !== undefined && realpathSync(program) === fileURLToPath(import.meta.url)
}

/** Serves until somebody ends the process. */
export async function runServer() {
  try {
    const settings = readSettings()
    const server = await startServer(settings)
    console.log(`Qivora is ready at ${server.url}`)
    console.log(describeSending(settings))
    for (const signal of ['SIGINT', 'SIGTERM'] as const) {
      process.once(signal, () => void server.stop().then(() => process.exit()))
    }
  } catch (error) {
    console.error(`Qivora could not start: ${errorMessage(error)}`)
    process.exit(1)
  }
}

if (isProgram()) await runServer()
