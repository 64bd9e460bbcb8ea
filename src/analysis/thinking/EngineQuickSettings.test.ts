// @vitest-environment happy-dom
import { beforeAll, expect, test, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { applyLocale } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import { showComponent } from '../../../tests/support/showComponent'
import EngineQuickSettings from './EngineQuickSettings.vue'

beforeAll(() => applyLocale('en-US'))

test('writes what is chosen, tells so, and keeps still while busy', async () => {
  const onChange = vi.fn()
  const busy = ref(false)
  // Reading busy inside the render function makes a later change of it reach the component as a
  // new prop.
  showComponent(() => {
    const { engineSettings, thinkingSettings } = useSettingsStore()
    return h(EngineQuickSettings, {
      show: true,
      engineSettings,
      thinkingSettings,
      busy: busy.value,
      onChange,
    })
  }, {})
  const { engineSettings, thinkingSettings } = useSettingsStore()
  const choose = async (label: string) => {
    const options = document.querySelectorAll<HTMLElement>('[role="radio"]')
    // The whole label has to match, so that '3' doesn't find '3s'.
    const option = [...options].find(({ textContent }) => textContent.trim() === label)
    option?.click()
    await nextTick()
  }

  await choose('3')
  await choose('3s')
  // The first choice went to MultiPV and the second to movetime, with one onChange for each.
  expect([engineSettings.MultiPV, thinkingSettings.movetime]).toEqual([3, 3])
  expect(onChange).toHaveBeenCalledTimes(2)

  busy.value = true
  await nextTick()
  // 5 and 10s differ from what is set, so a change that got through would show in the values.
  await choose('5')
  await choose('10s')
  expect([engineSettings.MultiPV, thinkingSettings.movetime]).toEqual([3, 3])
  expect(onChange).toHaveBeenCalledTimes(2)
})
