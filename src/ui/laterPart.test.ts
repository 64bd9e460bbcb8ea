// @vitest-environment happy-dom
import { createApp, h } from 'vue'
import { expect, it } from 'vitest'
import { laterPart, prepareParts } from './laterPart'

it('draws a prepared part at once', async () => {
  const Sheet = { render: () => h('p', 'open') }
  // This part is made before `prepareParts` and waits in its queue; the one pushed later loads as
  // soon as it is made.
  const parts = [laterPart(async () => Sheet)]
  prepareParts()
  parts.push(laterPart(async () => Sheet))
  // Lets both loaders' promises settle, so that mounting can draw without waiting.
  await new Promise((resolve) => setTimeout(resolve))

  for (const part of parts) {
    const page = document.createElement('div')
    createApp(part).mount(page)
    expect(page.textContent).toBe('open')
  }
})
