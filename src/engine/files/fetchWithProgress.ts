import { errorMessage } from '@/core/errorMessage'

/** A file of the engine that couldn't be had. */
export class EngineFileError extends Error {
  override name = 'EngineFileError'
  readonly cause: unknown

  constructor(
    message: string,
    readonly url: string,
    { cause }: ErrorOptions = {},
  ) {
    super(message)
    this.cause = cause
  }

  /** The name of the error that the platform gave, which tells a lost network from a refused one. */
  get errName(): string {
    return this.cause instanceof Error ? this.cause.name : this.name
  }
}

export type ReportBytes = (received: number, total: number) => void

/** Answers the whole file. Reports nothing where the server doesn't tell its length. */
export async function fetchWithProgress(
  url: string,
  report: ReportBytes,
  bypassCache = false,
): Promise<Uint8Array<ArrayBuffer>> {
  try {
    const reply = await fetch(url, {
      credentials: 'same-origin',
      ...(bypassCache && { cache: 'no-store' }),
    })
    if (!reply.ok) throw new Error(`Failed to download ${url}: HTTP ${reply.status}`)

    const length = Number.parseInt(reply.headers.get('content-length') ?? '', 10)
    if (!reply.body || !(length > 0)) return new Uint8Array(await reply.arrayBuffer())
    return await readBody(reply.body, (received) => report(Math.min(received, length), length))
  } catch (error) {
    throw new EngineFileError(errorMessage(error), url, { cause: error })
  }
}

async function readBody(
  body: ReadableStream<Uint8Array>,
  report: (received: number) => void,
): Promise<Uint8Array<ArrayBuffer>> {
  const reader = body.getReader()
  const chunks: Uint8Array[] = []
  let received = 0
  for (;;) {
    const { done, value } = await reader.read()
    if (done) break
    if (value.length === 0) continue
    chunks.push(value)
    received += value.length
    report(received)
  }

  const bytes = new Uint8Array(received)
  let at = 0
  for (const chunk of chunks) {
    bytes.set(chunk, at)
    at += chunk.length
  }
  return bytes
}
