import type { Stats } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Context } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { screenAddress } from '@/core/screenAddress'

/** The build puts a mark of the content into these names, so such a file never changes. */
const HASHED = /^\/assets\//

/** Forms that the build packed, beside the file and under its name; the smallest first. */
const PACKED_FORMS = [
  { encoding: 'br', ending: '.br' },
  { encoding: 'gzip', ending: '.gz' },
]

/**
 * Serves the built application. A missing file is a 404, never the entry page: the offline worker
 * keeps scripts and engines for good, and would keep that page under their names. Who types the address
 * of a screen without "#" is led on to it.
 */
export function serveFiles(folder: string) {
  return async (c: Context) => {
    const path = readPath(c.req.path)
    if (path === undefined) return c.notFound()
    const file = join(folder, path.endsWith('/') ? `${path}index.html` : path)
    const stats = await stat(file).catch(() => undefined)
    if (stats?.isDirectory()) return c.redirect(`${path}/`, 301)
    if (!stats?.isFile()) {
      const isPageWanted = c.req.header('Accept')?.includes('text/html')
      const screen = isPageWanted && screenAddress(new URL(c.req.url))
      return screen ? c.redirect(screen) : c.notFound()
    }

    const etag = `W/"${stats.size.toString(36)}-${stats.mtimeMs.toString(36)}"`
    c.header('ETag', etag)
    c.header(
      'Cache-Control',
      HASHED.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
    )
    if (c.req.header('If-None-Match')?.includes(etag)) return c.body(null, 304)
    return sendFile(c, file, stats)
  }
}

/** The wanted path; nothing for one that could lead out of the folder or to a hidden file. */
function readPath(encoded: string): string | undefined {
  try {
    const path = decodeURIComponent(encoded)
    return /[\0\\]|\/\/|\/\./.test(path) ? undefined : path
  } catch {
    return undefined
  }
}

async function sendFile(c: Context, file: string, { size }: Stats) {
  c.header('Content-Type', typeOf(file))
  c.header('Accept-Ranges', 'bytes')
  c.header('Vary', 'Accept-Encoding')
  const range = readRange(c.req.header('Range'), size)
  if (range) return sendPart(c, await readFile(file), range)

  const packed = await findPackedForm(file, c.req.header('Accept-Encoding') ?? '')
  if (packed) c.header('Content-Encoding', packed.encoding)
  c.header('Content-Length', String(packed?.size ?? size))
  if (c.req.method === 'HEAD') return c.body(null)
  return c.body(await readFile(packed?.file ?? file))
}

function typeOf(file: string): string {
  if (file.endsWith('.wav')) return 'audio/wav'
  return getMimeType(file) ?? 'application/octet-stream'
}

/** The smallest form of the file that the browser can unpack. */
async function findPackedForm(file: string, accepted: string) {
  for (const { encoding, ending } of PACKED_FORMS) {
    if (!accepted.includes(encoding)) continue
    const stats = await stat(file + ending).catch(() => undefined)
    if (stats) return { encoding, file: file + ending, size: stats.size }
  }
  return undefined
}

interface ByteRange {
  start: number
  end: number
}

/** Some browsers play a sound only when they may ask for parts of it. */
function sendPart(c: Context, bytes: Buffer<ArrayBuffer>, { start, end }: ByteRange) {
  const part = bytes.subarray(start, end + 1)
  c.header('Content-Length', String(part.length))
  c.header('Content-Range', `bytes ${start}-${end}/${bytes.length}`)
  return c.body(part, 206)
}

function readRange(header: string | undefined, size: number): ByteRange | undefined {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return undefined
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}
