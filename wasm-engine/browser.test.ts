/*
 * Builds the engine and plays it in a real Chromium page, to see that its builds load, search and
 * answer inside a web worker. The server, the browser and one page are set up once; play then
 * starts a fresh worker in that page for each call, feeds it commands step by step and gathers the
 * lines that come back. The server notes the addresses it is asked for, which lets the last test
 * tell who fetched which module.
 */
import { createServer, type Server } from 'node:http'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { chromiumPath } from '../scripts/chromium.mjs'
import { buildEngine } from './build.mjs'
import { BUILDS } from './nodeEngine.mjs'

/** Hosts a build the way the application does: a classic worker that is handed a compiled module. */
const HOST = `
  let engine
  onmessage = async ({ data }) => {
    if (data.command) return engine.sendCommand(data.command)
    const { build, module, shared } = data
    importScripts('/' + build + '/pikafish.js')
    engine = await Pikafish({
      wasmMemory: new WebAssembly.Memory({ initial: 8192, maximum: 32768, shared }),
      mainScriptUrlOrBlob: location.origin + '/' + build + '/pikafish.js',
      locateFile: (file) => location.origin + '/' + build + '/' + file,
      instantiateWasm: (imports, receive) => {
        WebAssembly.instantiate(module, imports).then((instance) => receive(instance, module))
        return {}
      },
      onReceiveStdout: (line) => postMessage(line),
      onReceiveStderr: (line) => postMessage('error: ' + line),
      onAbort: (what) => postMessage('abort: ' + (what.message ?? what)),
    })
    postMessage('ready')
  }`

const requests: string[] = []
let server: Server
let browser: Browser
let page: Page

beforeAll(async () => {
  await buildEngine()
  server = createServer(async (request, response) => {
    const address = request.url ?? '/'
    requests.push(address)
    const path = address.split('?')[0] ?? '/'
    // Together these two headers isolate the page from other origins, which browsers demand before
    // shared memory may be passed to a worker; the multi builds depend on it.
    response.setHeader('Cross-Origin-Opener-Policy', 'same-origin')
    response.setHeader('Cross-Origin-Embedder-Policy', 'require-corp')
    response.setHeader('Content-Type', path.endsWith('.js') ? 'text/javascript' : 'text/html')
    if (path === '/host.js') response.end(HOST)
    else if (path.includes('pikafish')) response.end(await readFile(join(BUILDS, path)))
    else response.end('<!doctype html>')
  })
  // Port 0 lets the system pick a free one, so the address can be asked for only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  browser = await chromium.launch({ executablePath: chromiumPath() })
  page = await browser.newPage()
  const address = server.address()
  if (address === null || typeof address === 'string') throw new Error('The server has no port')
  await page.goto(`http://127.0.0.1:${address.port}/`)
})

afterAll(async () => {
  // Either may be unset when the set-up failed halfway.
  await browser?.close()
  server?.close()
})

/** Runs a build with the module of another, or its own, and answers the lines that came back. */
function play(build: string, moduleFrom: string, steps: [command: string, awaited: string][]) {
  // The function runs inside the page and can't see this file's variables, so what it needs goes
  // in as the argument.
  return page.evaluate(
    async ([name, source, talk]) => {
      const worker = new Worker('/host.js')
      const lines: string[] = []
      // Lines are kept only while such a wait is open, and one that reports an error or an abort
      // ends it with a failure.
      const until = (start: string) =>
        new Promise<void>((resolve, reject) => {
          const listen = ({ data }: MessageEvent<string>) => {
            lines.push(data)
            if (/^(abort|error)/.test(data)) reject(new Error(data))
            if (!data.startsWith(start)) return
            worker.removeEventListener('message', listen)
            resolve()
          }
          worker.addEventListener('message', listen)
        })
      const bytes = await (await fetch(`/${source}/pikafish.wasm`)).arrayBuffer()
      const module = await WebAssembly.compile(bytes)
      const ready = until('ready')
      worker.postMessage({ build: name, module, shared: name.startsWith('multi') })
      await ready
      for (const [command, awaited] of talk) {
        // Listens before it sends, so that no answer is missed; a step that awaits nothing is
        // followed by the next at once.
        const answer = awaited ? until(awaited) : null
        worker.postMessage({ command })
        await answer
      }
      worker.terminate()
      return lines
    },
    [build, moduleFrom, steps] as const,
  )
}

it.each(['single', 'single_simd'])('searches in the browser with %s', async (build) => {
  const lines = await play(build, build, [
    ['position startpos', ''],
    ['go depth 8', 'bestmove'],
  ])
  expect(lines.at(-1)).toMatch(/^bestmove [a-i]\d[a-i]\d/)
})

it.each(['multi', 'multi_simd', 'multi_simd_relaxed'])(
  'searches with threads on shared memory and answers meanwhile with %s',
  async (build) => {
    // A plain go has no limit and runs until stop, so the readyok in between comes from an engine
    // that is still searching.
    const lines = await play(build, build, [
      ['setoption name Threads value 3', ''],
      ['setoption name Hash value 64', ''],
      ['position startpos', ''],
      ['go', 'info depth 6'],
      ['isready', 'readyok'],
      ['stop', 'bestmove'],
      ['go depth 8', 'bestmove'],
    ])
    expect(lines.filter((line) => line.startsWith('bestmove'))).toHaveLength(2)
  },
)

it('fetches its own module when it is handed that of another release', async () => {
  requests.length = 0
  // The page itself fetches the module of multi, and without a query, so the one request counted
  // below can only come from the multi_simd loader.
  const lines = await play('multi_simd', 'multi', [
    ['position startpos', ''],
    ['go depth 8', 'bestmove'],
  ])
  expect(lines.at(-1)).toMatch(/^bestmove [a-i]\d[a-i]\d/)
  expect(
    requests.filter((address) => /multi_simd\/pikafish\.wasm\?v=\w+$/.test(address)),
  ).toHaveLength(1)
})
