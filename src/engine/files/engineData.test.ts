// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { ENGINE_DATA_EXPECTED } from './engineData'

/**
 * Zeroes throughout, in exactly the length that the size check asks for.
 */
const GOOD = new Uint8Array(ENGINE_DATA_EXPECTED.bytes)
// These last four bytes bring the checksum to the expected value, so the file passes as genuine. A
// new expected size or checksum needs other bytes here.
GOOD.set([0x08, 0x75, 0x49, 0x41], GOOD.length - 4)
const DAMAGED = GOOD.slice()
// The length stays right, so only the checksum can tell this copy from the good one.
DAMAGED[1000] = 1

/** What the browser keeps in front of the network, by address. */
const cached = new Map<string, Uint8Array>()
const requests: string[] = []
let onServer: Uint8Array | null

/** Its state lives as long as the page, so each test takes the module anew. */
async function openPage() {
  // Without the reset the import would answer the module of the test before, with its finished or
  // damaged state.
  vi.resetModules()
  return import('./engineData')
}

beforeEach(() => {
  cached.clear()
  requests.length = 0
  onServer = GOOD
  const store = {
    delete: async (url: string) => cached.delete(new URL(url).href),
    put: async (url: string, reply: Response) => {
      cached.set(new URL(url).href, new Uint8Array(await reply.arrayBuffer()))
    },
  }
  vi.stubGlobal('caches', { keys: async () => ['files'], open: async () => store })
  vi.stubGlobal('fetch', async (url: string) => {
    // Noted before the cache is asked, so a request that the cache answers counts too.
    requests.push(url)
    const bytes = cached.get(url) ?? onServer
    if (!bytes) return new Response('', { status: 404 })
    // The length has to be set by hand: without it fetchWithProgress reports nothing.
    return new Response(bytes.slice(), { headers: { 'content-length': String(bytes.length) } })
  })
})

it('downloads once for all callers and tells each of them how far it is', async () => {
  const { loadNnue } = await openPage()
  const texts: [string[], string[], string[]] = [[], [], []]
  // Both calls come before any wait, so the second one joins the running download.
  const both = [loadNnue((text) => texts[0].push(text)), loadNnue((text) => texts[1].push(text))]
  const [first, second] = await Promise.all(both)
  expect(second).toBe(first)
  expect(await loadNnue((text) => texts[2].push(text))).toBe(first)
  expect(requests).toHaveLength(1)
  expect(texts[1]).toEqual(texts[0])
  expect(texts[0].at(-1)).toBe('Downloading data... (4304304/4304304)')
  expect(texts[2]).toEqual(['Downloading data... (4304304/4304304)'])
})

it('replaces a damaged copy in the cache by a good one', async () => {
  const { loadNnue, engineDataUrl } = await openPage()
  cached.set(engineDataUrl(), DAMAGED)
  expect((await loadNnue())[1000]).toBe(0)
  expect(requests[1]).toMatch(/pikafish\.data\?nnue-recovery=\w+$/)
  expect([...cached.keys()]).toEqual([engineDataUrl()])
  expect(cached.get(engineDataUrl())?.[1000]).toBe(0)
})

it('tries no more once the file on the server is damaged too', async () => {
  const { loadNnue } = await openPage()
  onServer = DAMAGED
  const failure = 'NNUE recovery failed: NNUE checksum mismatch'
  await expect(loadNnue()).rejects.toThrow(failure)
  await expect(loadNnue()).rejects.toThrow(failure)
  // Both belong to the first call, the plain try and the recovery. The second call is refused
  // without a request.
  expect(requests).toHaveLength(2)
})

it('tries again after a failed request', async () => {
  const { loadNnue, engineDataUrl } = await openPage()
  onServer = null
  const failure = { url: engineDataUrl(), errName: 'Error' }
  await expect(loadNnue()).rejects.toMatchObject(failure)
  onServer = GOOD
  await expect(loadNnue()).resolves.toHaveLength(GOOD.length)
  // One for each call: a 404 is no damage, so it sets off no recovery.
  expect(requests).toHaveLength(2)
})
