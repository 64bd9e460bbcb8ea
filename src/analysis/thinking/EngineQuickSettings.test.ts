// @vitest-environment happy-dom
import { beforeAll, expect, test } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { applyLocale } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import { showComponent } from '../../../tests/support/showComponent'
import EngineQuickSettings from './EngineQuickSettings.vue'

beforeAll(() => applyLocale('en-US'))

test('writes what is chosen, tells whether the engine must know, and keeps still while busy', async () => {
  const changes: boolean[] = []
  const busy = ref(false)
  showComponent(() => {
    const { engineSettings, thinkingSettings } = useSettingsStore()
    return h(EngineQuickSettings, {
      show: true,
      engineSettings,
      thinkingSettings,
      busy: busy.value,
      onChange: (engineChanged: boolean) => changes.push(engineChanged),
    })
  }, {})
  const { engineSettings, thinkingSettings } = useSettingsStore()
  const choose = async (label: string) => {
    const options = document.querySelectorAll<HTMLElement>('[role="radio"]')
    const option = [...options].find(({ textContent }) => textContent.trim() === label)
    option?.click()
    await nextTick()
  }

  await choose('3')
  await choose('3s')
  expect([engineSettings.MultiPV, thinkingSettings.movetime]).toEqual([3, 3])
  expect(changes).toEqual([true, false])

  busy.value = true
  await nextTick()
  await choose('5')
  await choose('10s')
  expect([engineSettings.MultiPV, thinkingSettings.movetime]).toEqual([3, 3])
  expect(changes).toHaveLength(2)
})
