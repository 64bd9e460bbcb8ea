// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { useInterruptedNote } from './useInterruptedNote'

const note = { moveId: 'a', name: 'C2=5', text: 'Opens the' }

/** Answers what ends the panel. */
function showPanel(goOn = vi.fn()): () => void {
  const app = createApp({
    setup: () => useInterruptedNote({ getTyped: () => note, goOn }),
    render: () => null,
  })
  app.mount(document.createElement('div'))
  return () => app.unmount()
}

it.each([
  ['goes on in the panel that takes over', false],
  ['is over for who has opened that panel by a tap', true],
])('a note that is being typed %s', (_, isTapped) => {
  const goOn = vi.fn()
  // Mounted and ended at once, which leaves the note waiting in the module for the next panel.
  showPanel()()
  if (isTapped) window.dispatchEvent(new Event('pointerdown'))
  const end = showPanel(goOn)
  expect(goOn).toHaveBeenCalledTimes(isTapped ? 0 : 1)
  // Ending this panel stores the note again, as `getTyped` still answers it. The tap then clears
  // it, or it would leak into the next case through the module's variable.
  end()
  window.dispatchEvent(new Event('pointerdown'))
})
