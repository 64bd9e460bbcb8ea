// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useAppUpdateStore } from '@/stores/appUpdate'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useStartupPromptsStore } from '@/stores/startupPrompts'
import { showComponent } from '../../../tests/support/showComponent'
import AppUpdatePrompt from './AppUpdatePrompt.vue'

/**
 * The capital in the checksum counts: a test below has the package as 'a', and both must pass for
 * the same one.
 */
const update = {
  status: 'optional',
  url: 'https://example.org',
  latest_build: 120,
  sha256: 'A',
} as const

beforeEach(() => localStorage.clear())

/**
 * Stands in for the queue of greetings. Offers are collected by id and not shown, so a test opens
 * one when it wants to. The queue's methods are replaced before the update arrives, or its first
 * offer would go past the map.
 */
async function offerUpdate() {
  const page = showComponent(AppUpdatePrompt, {})
  const config = useClientConfigStore()
  const updates = useAppUpdateStore()
  const greetings = new Map<string, () => unknown>()
  const prompts = useStartupPromptsStore()
  prompts.offer = vi.fn((id, show) => void greetings.set(id, show))
  prompts.withdraw = (id) => void greetings.delete(id)

  config.fresh = { update }
  config.fetchedAt = 1
  await nextTick()
  return { ...page, config, updates, prompts, greetings }
}

it('takes "later" for an answer only when nobody had asked', async () => {
  const { find, config, updates, greetings } = await offerUpdate()
  updates.openUpdateDialog()
  await nextTick()
  find('[data-cancel]').click()
  // This dialog was opened on request, so closing it doesn't count as putting the update off.
  expect(config.shouldPrompt()).toBe(true)

  const end = vi.fn()
  // Opens the dialog the way the queue would. The promise has to stay open until the dialog is
  // closed, as the queue waits for it.
  void Promise.resolve(greetings.get('updateOptional')?.()).then(end)
  await nextTick()
  expect(end).not.toHaveBeenCalled()
  find('[data-cancel]').click()
  await vi.waitFor(() => expect(end).toHaveBeenCalled())
  expect(config.shouldPrompt()).toBe(false)
})

it('offers a version once, and once more when its package is there', async () => {
  const { config, updates, prompts, greetings } = await offerUpdate()
  // A fresh fetch that brings the same version must not lead to a second offer.
  config.fetchedAt = 2
  await nextTick()
  expect(prompts.offer).toHaveBeenCalledTimes(1)
  // Build and checksum fit the update, so the offer of the version gives way to that of its
  // package.
  updates.apk = { status: 'ready', sha256: 'a', build: 120, path: '' }
  await nextTick()
  expect([...greetings.keys()]).toEqual(['apkReady'])
  // A required update takes back the optional greeting as well.
  config.fresh = { update: { ...update, status: 'required' } }
  await nextTick()
  expect([...greetings.keys()]).toEqual([])
})

it('shows what the last versions brought, and all of them when asked', async () => {
  const { find, texts, updates } = await offerUpdate()
  // Twelve entries, builds 109 to 120. Five are listed at first, all twelve after the button. The
  // tags must show up as text: read as markup, they would leave just "faster".
  updates.changelogItems = Array.from({ length: 12 }, (_, index) => ({
    build: 109 + index,
    items_i18n: { 'zh-CN': ['<b>faster</b>'] },
  }))
  updates.openUpdateDialog()
  await nextTick()
  expect(texts('li')).toEqual(Array(5).fill('<b>faster</b>'))
  find('.text-button').click()
  await nextTick()
  expect(texts('li')).toHaveLength(12)
})
