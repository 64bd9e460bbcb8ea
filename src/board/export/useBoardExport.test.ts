// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { placeholderImage } from '../boardImages'
import { useBoardExport } from './useBoardExport'

/**
 * All squares are 0, so drawGifFrame skips each one and the empty geometry and view are enough.
 */
const EMPTY_BOARD = new Uint8Array(90)

it('draws an animation once the plain board has come, and on the usual one where it never does', async () => {
  const usual = document.createElement('canvas')
  const plain = document.createElement('canvas')
  const images = shallowRef(new Map([['board', usual]]))
  const { drawGifBoard } = useBoardExport({
    scene: () => null,
    marker: () => null,
    stage: () => ({ images: images.value, geometry: {}, view: {} }) as never,
    arrowHeadAngle: () => 30,
  })
  const drawImage = vi.fn()
  // Every property read from this pen is a function that does nothing, except drawImage, which is
  // recorded.
  const pen = new Proxy({} as CanvasRenderingContext2D, {
    get: (_, name) => (name === 'drawImage' ? drawImage : () => {}),
  })
  const draw = () => drawGifBoard(document.createElement('canvas'), pen, EMPTY_BOARD)

  const frame = draw()
  await Promise.resolve()
  expect(drawImage).not.toHaveBeenCalled()
  // A shallowRef reacts to a new Map, not to an entry added to the old one.
  images.value = new Map([...images.value, ['board_plain', plain]])
  await frame
  // The placeholder ends the wait because the name is present, but drawGifFrame passes over it and
  // takes board.
  images.value = new Map([...images.value, ['board_plain', placeholderImage()]])
  await draw()
  expect(drawImage.mock.calls.map(([picture]) => picture)).toEqual([plain, usual])
})
