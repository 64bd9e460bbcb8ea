// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import { installTextScale, systemTextScalePercent } from './textScale'

it('shows the chosen size, whatever the browser enlarges by itself', async () => {
  setActivePinia(createPinia())
  vi.stubGlobal('getComputedStyle', () => ({ fontSize: '120px' }))
  const settings = useSettingsStore()
  const scale = () => document.documentElement.style.getPropertyValue('--xq-text-scale')

  await installTextScale(settings)
  expect([systemTextScalePercent(), scale()]).toEqual([120, '0.958'])

  settings.uiSettings.textScale = 1.3
  await nextTick()
  expect(scale()).toBe('1.083')
})
