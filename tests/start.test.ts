import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'

test('the application opens', async () => {
  const page = await openPage({ size: 'phone' })
  await picture(page, 'start')
  expect(await page.title()).toBe('Qivora')
  expect(await page.evaluate(() => crossOriginIsolated)).toBe(true)
})
