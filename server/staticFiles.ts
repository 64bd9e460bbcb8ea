import type { Stats } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Context } from 'hono'
import { getMimeType } from 'hono/utils/mime'

/** The build puts a mark of the content into these names, so such a file never changes. */
const HASHED = /^\/assets\//

/**
 * Serves the built application. A missing file is a 404, never the entry page: the offline worker
 * keeps scripts and engines for good, and would keep that page under their names.
 */
export function serveFiles(folder: string) {
  return async (c: Context) => {
    const path = readPath(c.req.path)
    if (path === undefined) return c.notFound()
    const file = join(folder, path.endsWith('/') ? `${path}index.html` : path)
    const stats = await stat(file).catch(() => undefined)
    if (stats?.isDirectory()) return c.redirect(`${path}/`, 301)
    if (!stats?.isFile()) return c.notFound()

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
  c.header('Content-Type', getMimeType(file) ?? 'application/octet-stream')
  c.header('Accept-Ranges', 'bytes')
  c.header('Content-Length', String(size))
  if (c.req.method === 'HEAD') return c.body(null)
  const bytes = await readFile(file)
  const range = readRange(c.req.header('Range'), size)
  if (!range) return c.body(bytes)
  // Some browsers play a sound only when they may ask for parts of it.
  const part = bytes.subarray(range.start, range.end + 1)
  c.header('Content-Length', String(part.length))
  c.header('Content-Range', `bytes ${range.start}-${range.end}/${size}`)
  return c.body(part, 206)
}

function readRange(header: string | undefined, size: number) {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return undefined
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}
