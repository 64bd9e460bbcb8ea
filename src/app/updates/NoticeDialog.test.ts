// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useAppUpdateStore } from '@/stores/appUpdate'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useStartupPromptsStore } from '@/stores/startupPrompts'
import { showComponent } from '../../../tests/support/showComponent'
import NoticeDialog from './NoticeDialog.vue'

beforeEach(() => localStorage.clear())

it('greets with a notice once, as plain text, and shows it again when asked', async () => {
  const { find } = showComponent(NoticeDialog, {})
  const config = useClientConfigStore()
  const prompts = useStartupPromptsStore()
  // The spy only records; the real `offer` still runs.
  const offer = vi.spyOn(prompts, 'offer')
  const notice = { id: 'a', style: 'dialog', title: 'News', body: '<img src=x> here' }
  config.fresh = { notice }
  await nextTick()
  expect(offer).toHaveBeenCalledTimes(1)

  // The second argument of `offer` opens the dialog. The test calls it in the queue's place and
  // gets the promise that ends with the dialog.
  const ended = offer.mock.calls[0][1]()
  await nextTick()
  // Read as markup, the image would leave only " here" as text.
  expect(find('.notes').textContent).toBe('<img src=x> here')
  find('.primary').click()
  await ended

  // The same notice from a later fetch is not offered again, yet it can still be opened by hand.
  config.fetchedAt = 2
  await nextTick()
  expect(offer).toHaveBeenCalledTimes(1)
  useAppUpdateStore().openNoticeDialog()
  await nextTick()
  expect(find('.form-dialog').style.display).not.toBe('none')
})
