// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { useFeedbackImages } from './useFeedbackImages'

it('leaves behind what is only called a picture, since it would refuse the whole message', async () => {
  // No picture can be drawn here: each goes as it came or not at all.
  vi.spyOn(console, 'warn').mockReturnValue()
  const { images, finished, add } = useFeedbackImages()
  const type = 'image/png'
  add([
    new File(['<script>'], 'page.png', { type }),
    new File([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')], 'shot.png', { type }),
  ])
  await vi.waitFor(() => expect(images.value.map(({ state }) => state)).toEqual(['failed', 'done']))
  expect(finished.value.map(({ name }) => name)).toEqual(['shot.png'])
})
