// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { Pixels } from '../imagePixels'

/**
 * Vitest moves `vi.mock` above the imports, so the mock function its factory uses has to be
 * hoisted as well.
 */
const { readPixels } = vi.hoisted(() => ({ readPixels: vi.fn() }))
vi.mock('../imagePixels', () => ({ readPixels, pictureSize: () => ({ width: 20, height: 20 }) }))

/** A new visit starts with what the last one stored. */
async function visit() {
  // The module reads the storage while it loads. Dropping it from the module cache forces a fresh
  // read, while `localStorage` keeps its content.
  vi.resetModules()
  return import('./boardContent')
}

/** The upper rows are opaque. */
function pixels(opaqueRows: number): Pixels {
  // Each pixel has four bytes, so 15 rows fill 15 × 20 × 4 = 1200 of them with 255. The rest stays
  // 0, which is transparent.
  const data = new Uint8ClampedArray(20 * 20 * 4).fill(255, 0, opaqueRows * 20 * 4)
  return { width: 20, height: 20, data }
}

beforeEach(() => {
  localStorage.clear()
  readPixels.mockReset()
})

test('each board picture is looked at once, also across visits', async () => {
  const image = new Image()
  const first = await visit()
  // 15 of 20 rows give a lower edge of 0.75; 4 rows are too few to give a box, and the result is
  // null.
  readPixels.mockReturnValueOnce(pixels(15)).mockReturnValueOnce(pixels(4))
  const box = first.detectBoardContent('/a.webp', image)
  expect(box).toMatchObject({ x0: 0, y0: 0, x1: 1, y1: 0.75 })
  expect(first.detectBoardContent('/empty.webp', image)).toBeNull()

  const second = await visit()
  expect(second.cachedBoardContent('/a.webp')).toEqual(box)
  // Null is a remembered answer, stored as 0, and differs from the undefined of a picture not yet
  // looked at.
  expect(second.detectBoardContent('/empty.webp', image)).toBeNull()
  expect(second.cachedBoardContent('/new.webp')).toBeUndefined()
  // Both reads belong to the first visit; the second was served from storage.
  expect(readPixels).toHaveBeenCalledTimes(2)
})

test('a picture that could not be read is tried again', async () => {
  const { detectBoardContent } = await visit()
  // A failed read leaves no entry behind, so the next call reads the pixels again instead of
  // returning a remembered result.
  readPixels.mockImplementationOnce(() => {
    throw new DOMException('tainted', 'SecurityError')
  })
  expect(detectBoardContent('/b.webp', new Image())).toBeUndefined()
  readPixels.mockReturnValueOnce(pixels(20))
  expect(detectBoardContent('/b.webp', new Image())).toMatchObject({ y1: 1 })
})

test('the last 200 addresses are kept, none of the page’s own, and damaged entries are skipped', async () => {
  const { detectBoardContent } = await visit()
  readPixels.mockReturnValue(pixels(20))
  // The loop makes 201 addresses, one more than is stored, so the earliest, `/0.webp`, drops out.
  for (let i = 0; i <= 200; i++) detectBoardContent(`/${i}.webp`, new Image())
  detectBoardContent('blob:x', new Image())
  const stored = JSON.parse(localStorage.getItem('qvo.boardContent.v2') ?? '{}')
  expect(Object.keys(stored)).toHaveLength(200)
  // The array form matters: in a plain string the dot would be taken as a step into a nested
  // property.
  expect(stored).not.toHaveProperty(['/0.webp'])

  // Four numbers are the box and four its edges. An x1 of 2 lies outside the picture, which
  // discards the whole entry although its edges are valid.
  const damaged = { ...stored, '/1.webp': [0, 0, 2, 1, 0, 0, 1, 1], '/2.webp': 'x' }
  localStorage.setItem('qvo.boardContent.v2', JSON.stringify(damaged))
  const { cachedBoardContent } = await visit()
  expect(cachedBoardContent('/1.webp')).toBeUndefined()
  expect(cachedBoardContent('/3.webp')).toMatchObject({ x1: 1 })
})
