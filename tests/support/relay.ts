import { once } from 'node:events'
import { type IncomingMessage, type Server, type ServerResponse, createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { inject } from 'vitest'

const TEXT = /javascript|css|html/
/** The files whose names hold a mark of their content. */
const MARKED_NAME = /(-[\w-]{8})\.(js|json|css|woff2)\b/g
const NEXT_NAME = /\.next\./

/**
 * Stands between a browser and the application's server, so that a test can take the server away and bring it back,
 * also with another release: then all marked names are new, and the old ones are gone.
 */
export class Relay {
  /** Paths that were asked for. */
  readonly asked: string[] = []
  isNextRelease = false
  /** Files that the server lacks. */
  missing: RegExp | null = null
  private server: Server | null = null
  private port = 0

  get url() {
    return `http://localhost:${this.port}`
  }

  async start() {
    const server = createServer((request, reply) => void this.answer(request, reply))
    this.server = server.listen(this.port)
    await once(server, 'listening')
    this.port = (server.address() as AddressInfo).port
  }

  async stop() {
    const { server } = this
    if (!server) return
    this.server = null
    server.closeAllConnections()
    server.close()
    await once(server, 'close')
  }

  private async answer({ url = '/', method }: IncomingMessage, reply: ServerResponse) {
    this.asked.push(url)
    const isOldName = this.isNextRelease && url.startsWith('/assets/') && !NEXT_NAME.test(url)
    if (isOldName || this.missing?.test(url)) {
      reply.writeHead(404).end()
      return
    }
    const answer = await fetch(inject('appUrl') + url.replace(NEXT_NAME, '.'), { method })
    const body = Buffer.from(await answer.arrayBuffer())
    for (const [name, value] of answer.headers) {
      if (!/^(content-(encoding|length)|etag|transfer-encoding|connection)$/.test(name))
        reply.setHeader(name, value)
    }
    const isRenamed = this.isNextRelease && TEXT.test(answer.headers.get('Content-Type') ?? '')
    reply.writeHead(answer.status).end(isRenamed ? nextRelease(body.toString()) : body)
  }
}

/** The entry page names other files now, so the worker's list tells it by another revision. */
function nextRelease(text: string): string {
  return text.replace(MARKED_NAME, '$1.next.$2').replace(/(index\.html\W+revision\W+)\w/, '$1x')
}
