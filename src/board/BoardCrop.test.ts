// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import BoardCrop from './BoardCrop.vue'
import { type BoardCropProps, fullImageCropWindow } from './boardPreview'
import { boardLayout } from './geometry'
import type { PieceDisc } from './pieceDisc'

/**
 * Holds the resolver for each address asked for, so that the test decides when and in which order
 * the answers come.
 */
const answers = new Map<string, (disc: PieceDisc) => void>()
// Vitest lifts this call above the imports. The factory can still name `answers`, because the map
// is only touched when a picture is asked for, not when the mock is set up.
vi.mock('./skins/pieceImageFacts', () => ({
  pieceDiscOfUrl: (url: string) => new Promise((resolve) => answers.set(url, resolve)),
}))

const geometry = boardLayout(null, null, 100)
const props: BoardCropProps = {
  geometry,
  boardSrc: '/board.webp',
  ...fullImageCropWindow(geometry),
  pieces: [{ asset: 'wk', col: 4, row: 9, src: '/wk.webp', overlay: 'halo' }],
}

/**
 * A timeout fires after the promise callbacks that are already queued, so by then an answer has
 * been worked in.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

test('the whole board fills the preview, and the halo follows the last asked piece picture', async () => {
  const discSrc = ref('/first.webp')
  const host = document.createElement('div')
  const preview = () => h(BoardCrop, { ...props, discSrc: discSrc.value })
  createApp(preview).use(createPinia()).mount(host)
  const styleOf = (selector: string) => host.querySelector<HTMLElement>(selector)?.style
  expect(styleOf('.board')).toMatchObject({ left: '0%', top: '0%', width: '100%', height: '100%' })

  const before = styleOf('.last-move-halo')?.left
  discSrc.value = '/second.webp'
  await nextTick()
  // This answer belongs to the picture that has just been replaced. Coming late, it must not move
  // the halo.
  answers.get('/first.webp')?.({ r: 0.4, dx: 0.1, dy: 0 })
  await settle()
  expect(styleOf('.last-move-halo')?.left).toBe(before)
  answers.get('/second.webp')?.({ r: 0.4, dx: 0.1, dy: 0 })
  await settle()
  expect(styleOf('.last-move-halo')?.left).not.toBe(before)
})
