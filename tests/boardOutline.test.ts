/*
 * Builds one module of the app and runs it inside the page, where a real picture can be decoded,
 * to check that the content stored for the default board equals the content found in its picture.
 */
import { expect, test } from 'vitest'
import { openPage } from './support/app'
import { buildModule, openModule } from './support/builtModule'

type BoardContentModule = typeof import('@/board/skins/boardContent')

test('what is known of the default board beforehand is what its picture shows', async () => {
  const files = await buildModule('src/board/skins/boardContent.ts')
  const page = await openPage({ path: '/auth/' })
  const boardContent = await openModule<BoardContentModule>(page, files)
  const { known, seen } = await boardContent.evaluate(
    async ({ cachedBoardContent, detectBoardContent }) => {
      const url = '/skins/board/default-v1/board.webp'
      const picture = Object.assign(new Image(), { src: url })
      await picture.decode()
      // The made-up address isn't the one the picture was loaded from, so detection has the
      // picture to go by.
      return { known: cachedBoardContent(url), seen: detectBoardContent('blob:unknown', picture) }
    },
  )
  expect(known).toEqual(seen)
})
