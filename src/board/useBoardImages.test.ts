// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { defaultBoardSkin, defaultPieceSkin } from '@/stores/settings/defaults'
import { placeholderImage } from './boardImages'
import { useBoardImages } from './useBoardImages'

/**
 * Vitest lifts `vi.mock` above the imports, so the function its factory uses has to be made in
 * `vi.hoisted` to exist by then.
 */
const { loadPicture } = vi.hoisted(() => ({ loadPicture: vi.fn() }))
vi.mock('./loadPicture', () => ({ loadPicture }))
vi.mock('./idleMoment', () => ({ idleMoment: async () => {} }))
vi.mock('@/services/telemetry', () => ({ Telemetry: { report: vi.fn() } }))

let scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  scope = effectScope()
})

afterEach(() => {
  // Stopping the scope runs the composable's clean-up, without which listeners and retries would
  // reach into the next test. It comes before the real timers return, so that the pending fake
  // timer is the one cleared.
  scope.stop()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Answers every address but those that match with a picture that carries it. */
function serveAllBut(missing: RegExp) {
  loadPicture.mockReset().mockImplementation(async (url: string) => {
    if (missing.test(url)) throw new Error('missing')
    return Object.assign(new Image(), { src: url })
  })
}

/**
 * The skins are reactive, so a test changes a field in place and the composable's deep watcher
 * starts a new load.
 */
function openBoard(skin: object = {}) {
  const skins = reactive({
    boardSkin: { ...defaultBoardSkin(), ...skin },
    pieceSkin: defaultPieceSkin(),
    covered: false,
  })
  const onReady = vi.fn()
  const images = scope.run(() => useBoardImages(() => skins, onReady))
  if (!images) throw new Error('The scope has ended')
  const sourceOf = (key: string) => {
    const picture = images.imgResources.value.get(key)
    return picture instanceof HTMLImageElement ? picture.getAttribute('src') : undefined
  }
  return { skins, onReady, images, sourceOf }
}

/**
 * Advancing by zero lets the chain of promises finish without reaching the first retry, which is
 * due after 3 seconds.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

test('what a skin lacks comes from the fallback, and its board also serves as the plain one', async () => {
  // Only one piece of the skin is missing: `k` is borrowed from the fallback while `K` keeps the
  // skin's own picture.
  serveAllBut(/\/piece\/default-v1\/bk/)
  const { images, sourceOf } = openBoard({ name: 'slate', base: '/skins/board/slate-v1/' })
  await settle()
  expect(sourceOf('board_plain')).toBe('/skins/board/slate-v1/board.webp')
  expect(sourceOf('to')).toBe('/skins/default-v3/to.png')
  expect(sourceOf('k')).toBe('/skins/default-v3/bk.png')
  expect(sourceOf('K')).toBe('/skins/piece/default-v1/wk.webp')
  expect(images.boardContentUrl.value).toBe('/skins/board/slate-v1/board.webp')
})

test('a borrowed board picture says nothing about the skin', async () => {
  serveAllBut(/slate-v1/)
  const { images, sourceOf } = openBoard({ name: 'slate', base: '/skins/board/slate-v1/' })
  await settle()
  expect(sourceOf('board')).toBe('/skins/default-v3/board.png')
  expect(images.boardContentUrl.value).toBeNull()
})

test('without a network the board gets ready, tries five more times and then waits for another skin', async () => {
  // The pattern matches every address that isn't empty, so the fallback fails too and only the
  // placeholder is left.
  serveAllBut(/./)
  const { images, onReady, skins } = openBoard()
  await settle()
  expect(onReady).toHaveBeenCalledOnce()
  expect(images.imgResources.value.get('K')).toBe(placeholderImage())
  expect(images.incomplete.value).toBe(true)

  // The wait grows by 3 seconds with each retry. Checking one millisecond early and then on time
  // pins both the delay and the count: one call at the start and five retries make 6.
  for (const [retry, seconds] of [3, 6, 9, 12, 15].entries()) {
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    expect(onReady).toHaveBeenCalledTimes(retry + 1)
    await vi.advanceTimersByTimeAsync(1)
    expect(onReady).toHaveBeenCalledTimes(retry + 2)
  }
  // The fifth retry still sets a timer for 18 seconds, but when it fires the limit is reached and
  // nothing loads. A minute covers that.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(onReady).toHaveBeenCalledTimes(6)

  serveAllBut(/never/)
  // A changed skin sets the count of retries back to zero and loads at once.
  skins.boardSkin.base = '/skins/board/slate-v1/'
  await settle()
  expect(onReady).toHaveBeenCalledTimes(7)
  expect(images.imgResources.value.get('K')).not.toBe(placeholderImage())
  expect(images.incomplete.value).toBe(false)
})

test('a mark shows while others are still on their way', async () => {
  serveAllBut(/never/)
  const load = loadPicture.getMockImplementation()
  // This picture never arrives, so a mark that waited for the whole set would never show.
  loadPicture.mockImplementation((url: string) =>
    url.includes('board_plain') ? new Promise(() => {}) : load?.(url),
  )
  const { sourceOf } = openBoard()
  await settle()
  expect(sourceOf('from')).toContain('from')
})

test('pictures of an earlier skin change nothing when they come late', async () => {
  serveAllBut(/never/)
  const load = loadPicture.getMockImplementation()
  loadPicture.mockImplementation(async (url: string) => {
    if (url.includes('slow')) await new Promise((resolve) => setTimeout(resolve, 1000))
    return load?.(url)
  })
  const { skins, onReady, sourceOf } = openBoard({ base: '/slow/' })
  await settle()
  skins.boardSkin.base = '/quick/'
  // The watcher has to start the second load before the clock moves, or the slow pictures would
  // still belong to the current one.
  await nextTick()
  await vi.advanceTimersByTimeAsync(2000)
  // The slow load ends after 1000 ms, finds itself outdated and returns before it could report
  // readiness a second time.
  expect(onReady).toHaveBeenCalledOnce()
  expect(sourceOf('board')).toBe('/quick/board.webp')
})
