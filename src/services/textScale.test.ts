// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { installTextScale, normalizeTextScale, systemTextScalePercent } from './textScale'

it('shows the chosen size, whatever the browser enlarges by itself', async () => {
  // The probe of 100 pixels now measures 120, a browser factor of 1.2.
  vi.stubGlobal('getComputedStyle', () => ({ fontSize: '120px' }))
  const settings = reactive({ uiSettings: { textScale: 'auto' as unknown } })
  const scale = () => document.documentElement.style.getPropertyValue('--xq-text-scale')

  await installTextScale(settings)
  // At 1.2 "auto" picks the tier 1.15, and 1.15 / 1.2 gives 0.958.
  expect([systemTextScalePercent(), scale()]).toEqual([120, '0.958'])

  settings.uiSettings.textScale = 1.3
  // The watcher applies the new choice before nextTick resolves: 1.3 / 1.2 gives 1.083.
  await nextTick()
  expect(scale()).toBe('1.083')
})

it('reads sizes as they may have been stored', () => {
  // 1.2 is no tier and becomes "auto", not the nearest one.
  const stored = [1.15, '1.15', 1.2, 'big', null]
  expect(stored.map(normalizeTextScale)).toEqual([1.15, 1.15, 'auto', 'auto', 'auto'])
})
