import { once } from 'node:events'
import { type Socket, createServer } from 'node:net'
import { expect, it } from 'vitest'
import { openOutsideDatabase } from './outsideDatabase'

/** A message of the PostgreSQL protocol: its type, its length, its content. */
function message(type: string, content: string | Buffer) {
  // The length counts its own four bytes but not the type: 'Z' with the content 'I' gives 5.
  const length = Buffer.alloc(4)
  length.writeInt32BE(4 + content.length)
  return Buffer.concat([Buffer.from(type), length, Buffer.from(content)])
}

const QUERY = 'Q'.charCodeAt(0)
const READY = message('Z', 'I')
const SIGNED_IN = Buffer.concat([message('R', Buffer.alloc(4)), READY])
const DONE = Buffer.concat([message('C', 'DONE\0'), READY])
const SHUT_DOWN = message('E', 'SFATAL\0C57P01\0Mshutting down\0\0')

/** Carries out whatever it is asked, until it shuts down. */
async function startDatabase() {
  const sockets = new Set<Socket>()
  const server = createServer((socket) => {
    sockets.add(socket)
    // The first data is the startup message, which has no type byte, so it is answered apart.
    // After that the first byte tells a query from the rest.
    socket.once('data', () => {
      socket.write(SIGNED_IN)
      socket.on('data', ([type]) => type === QUERY && socket.write(DONE))
    })
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const address = server.address()
  const port = typeof address === 'object' ? address?.port : undefined
  return {
    url: `postgres://user@127.0.0.1:${port}/database`,
    async dropConnections() {
      // Listens before ending the sockets, so that no close event is missed.
      const closed = [...sockets].map((socket) => once(socket, 'close'))
      for (const socket of sockets) socket.end(SHUT_DOWN)
      await Promise.all(closed)
      sockets.clear()
    },
    stop: () => server.close(),
  }
}

it('outlives a database that restarts within a transaction', async () => {
  const outside = await startDatabase()
  const database = openOutsideDatabase(outside.url)
  const cutOff = database.transaction(async (connection) => {
    await outside.dropConnections()
    await connection.script('SELECT 1')
  })
  await expect(cutOff).rejects.toThrow()
  // The same database object has to get a new connection here, since the old one is gone.
  await database.transaction((connection) => connection.script('SELECT 1'))
  await database.close()
  outside.stop()
})
