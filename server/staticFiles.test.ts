/*
 * Writes a small web folder to a temporary directory while the module loads, then asks a Hono app
 * that serves it for paths and compares status, headers and body. The tests only read these files,
 * so they may run in any order, and the whole directory is removed after the last one.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Hono } from 'hono'
import { afterAll, expect, it } from 'vitest'
import { serveFiles } from './staticFiles'

/**
 * The served folder lies one level below this one, so that '../secret' becomes a real file just
 * outside it. A 404 for that file then means it was withheld, not that it was absent.
 */
const outside = mkdtempSync(join(tmpdir(), 'qivora-files-'))
const folder = join(outside, 'web')
const files = {
  'index.html': '<title>entry</title>',
  'auth/index.html': '<title>auth</title>',
  'assets/app-1a2b.js': 'run()',
  'assets/app-1a2b.js.br': 'packed',
  'engine/weights.data': '0123456789',
  '.hidden': 'secret',
  '../secret': 'secret',
}
for (const [name, text] of Object.entries(files)) {
  // The '..' takes the file name off again: 'assets/app-1a2b.js' makes the folder web/assets.
  mkdirSync(join(folder, name, '..'), { recursive: true })
  writeFileSync(join(folder, name), text)
}

afterAll(() => rmSync(outside, { recursive: true, force: true }))

const app = new Hono().get('*', serveFiles(folder))

// Each row holds path, status, Content-Type and Cache-Control, where null means that the header is
// absent. These requests send no Accept header, which is why '/settings' gets a 404 here and no
// redirect.
it.each([
  ['/', 200, 'text/html; charset=utf-8', 'no-cache'],
  ['/auth/', 200, 'text/html; charset=utf-8', 'no-cache'],
  ['/auth', 301, null, null],
  [
    '/assets/app-1a2b.js',
    200,
    'text/javascript; charset=utf-8',
    'public, max-age=31536000, immutable',
  ],
  ['/engine/weights.data', 200, 'application/octet-stream', 'no-cache'],
  // Never the entry page: the offline worker would keep it under the name of the script.
  ['/assets/app-0000.js', 404, 'text/plain; charset=UTF-8', null],
  ['/settings', 404, 'text/plain; charset=UTF-8', null],
  ['/engine/', 404, 'text/plain; charset=UTF-8', null],
  ['/.hidden', 404, 'text/plain; charset=UTF-8', null],
  ['/%2e%2e/secret', 404, 'text/plain; charset=UTF-8', null],
  ['/..%2fsecret', 404, 'text/plain; charset=UTF-8', null],
  ['/assets/..%5c..%5csecret', 404, 'text/plain; charset=UTF-8', null],
  ['/%', 404, 'text/plain; charset=UTF-8', null],
])('answers %s with %i', async (path, status, type, cache) => {
  const reply = await app.request(path)
  expect([reply.status, reply.headers.get('Content-Type')]).toEqual([status, type])
  expect(reply.headers.get('Cache-Control')).toBe(cache)
})

// With an Accept header that asks for HTML, a page path is led to the same path behind '/#', its
// query and escapes kept. A null target stands for a 404 without a Location.
it.each([
  ['/settings/board?from=mail', '/#/settings/board?from=mail'],
  ['/4k4/9/9/9/9/9/9/9/9/4K4%20b', '/#/4k4/9/9/9/9/9/9/9/9/4K4%20b'],
  ['/missing.html', null],
  ['/guide/missing', null],
])('leads who asks for the page %s to %s', async (path, target) => {
  const reply = await app.request(path, { headers: { Accept: 'text/html,*/*;q=0.8' } })
  expect([reply.status, reply.headers.get('Location')]).toEqual([target ? 302 : 404, target])
})

it('sends the packed form to browsers that can unpack it, with its own length', async () => {
  // The two forms differ in text and length, 'packed' with 6 bytes and 'run()' with 5, so a mix-up
  // would show. The type must stay that of the script.
  const packed = await app.request('/assets/app-1a2b.js', {
    headers: { 'Accept-Encoding': 'gzip, deflate, br' },
  })
  expect(await packed.text()).toBe('packed')
  expect(Object.fromEntries(packed.headers)).toMatchObject({
    'content-type': 'text/javascript; charset=utf-8',
    'content-encoding': 'br',
    'content-length': '6',
    vary: 'Accept-Encoding',
  })
  const plain = await app.request('/assets/app-1a2b.js', {
    headers: { 'Accept-Encoding': 'gzip' },
  })
  expect([await plain.text(), plain.headers.get('Content-Encoding')]).toEqual(['run()', null])
})

it('tells the length, and sends a part or nothing where that is enough', async () => {
  const path = '/engine/weights.data'
  const whole = await app.request(path)
  expect(whole.headers.get('Content-Length')).toBe('10')

  // Both ends of a range count: bytes 2 to 4 of '0123456789' are the three characters '234'.
  const part = await app.request(path, { headers: { Range: 'bytes=2-4' } })
  expect([part.status, await part.text()]).toEqual([206, '234'])
  expect(part.headers.get('Content-Range')).toBe('bytes 2-4/10')

  const etag = whole.headers.get('ETag') ?? ''
  const known = await app.request(path, { headers: { 'If-None-Match': etag } })
  expect([known.status, await known.text()]).toEqual([304, ''])
})
