/*
 * Checks the two warnings that the tap probe writes to the console when a button turns up under a
 * finger and the touch brings no click. The touch is made of synthetic pointer events.
 */
import { expect, test } from 'vitest'
import { openPage } from './support/app'

test('the tap probe names what appears under a finger, and taps without a click', async () => {
  const page = await openPage({ size: 'phone', path: 'about:blank' })
  const warnings: string[] = []
  // Listens before the application loads, so no early warning is missed.
  page.on('console', (message) => warnings.push(message.text()))
  // Init scripts run before those of the page, so the switch is set when the application starts.
  await page.addInitScript(() => localStorage.setItem('qvo.tapProbe', '1'))
  await page.goto('/#/settings')
  await page.getByRole('heading', { name: 'Settings' }).waitFor()

  await page.evaluate(() => {
    const touch = { pointerType: 'touch', isPrimary: true, bubbles: true, pointerId: 5 }
    const target = document.querySelector('h1')
    // A dispatched pointer event doesn't make the browser add a click, which is just the case that
    // the second warning is about.
    target?.dispatchEvent(new PointerEvent('pointerdown', touch))
    const button = Object.assign(document.createElement('button'), {
      className: 'tool',
      textContent: 'Appeared',
    })
    document.body.prepend(button)
    // The finger lifts in a later task, after the button has appeared.
    setTimeout(() => target?.dispatchEvent(new PointerEvent('pointerup', touch)))
  })
  await expect
    .poll(() => warnings.filter((text) => text.includes('[tapProbe]')))
    .toEqual([
      expect.stringMatching(/冒出可点击元素.*button\.tool.*touch/),
      expect.stringMatching(/没有收到 click.*h1/),
    ])
})
