import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'

test('the application opens', async () => {
  const page = await openPage({ size: 'phone' })
  await picture(page, 'start')
  expect(await page.title()).toBe('Qivora')
  expect(await page.evaluate(() => crossOriginIsolated)).toBe(true)
})

test('look', async () => {
  for (const size of ['phone', 'desktop'] as const) {
    for (const locale of ['en-US', 'zh-CN'] as const) {
      for (const [name, path] of Object.entries({ main: '/', records: '/#/records', settings: '/#/settings' })) {
        const page = await openPage({ size, locale, path })
        await page.waitForTimeout(400)
        await picture(page, name)
        if (name !== 'settings') continue
        await page.getByRole('button').nth(2).click()
        await page.waitForTimeout(400)
        await picture(page, 'picker')
      }
    }
  }
})
