// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import { installControls } from './controls'

/**
 * The query ?raw gives each file's source text instead of a component, and eager gives it at once
 * instead of a loader.
 */
const components = import.meta.glob<string>('../**/*.vue', {
  query: '?raw',
  import: 'default',
  eager: true,
})

test('every control that a template uses by its tag name is there', () => {
  const app = createApp({})
  installControls(app)
  const missing = Object.entries(components).flatMap(([file, text]) => {
    // Closing tags don't match, as a slash follows their opening bracket.
    const tags = text.match(/(?<=<)van-[a-z-]+/g) ?? []
    return tags.filter((tag) => !app.component(tag)).map((tag) => `${file}: ${tag}`)
  })
  expect(missing).toEqual([])
})
