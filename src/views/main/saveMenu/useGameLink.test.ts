// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { Xiangqi } from '@/core/game/xiangqi'
import { type Answer, openQuestion } from '@/ui/popups/confirmed'
import { useGameLink } from './useGameLink'

const writeText = vi.spyOn(navigator.clipboard, 'writeText')

beforeEach(() => {
  setActivePinia(createPinia())
  // The choice to share the moves alone is kept for the tab. Left over from one case, it would
  // skip the question in the next.
  sessionStorage.clear()
  writeText.mockReset().mockResolvedValue()
})

test.each<[Answer, number]>([
  ['cancel', 0],
  ['other', 1],
])('a link without the notes is copied only when asked for: %s', async (answer, copies) => {
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  // A comment on a move is one of the losses that make the question appear.
  game.moveTree.comment = 'Central cannon'
  const record = {
    currentRecordId: shallowRef(null),
    readonlyRecord: shallowRef(null),
    openSaveDialog: vi.fn(),
    copyCloudShareLink: vi.fn(),
  }
  // Not awaited yet: the promise settles only after the question has been answered on the next
  // line.
  const isDone = useGameLink(game, record).shareRecordLink()
  openQuestion.value?.answer(answer)
  await isDone
  expect(writeText).toHaveBeenCalledTimes(copies)
})
