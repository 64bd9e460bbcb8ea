// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { type TapHandler, addTapRoot } from './tap'

afterEach(() => document.body.replaceChildren())

/** Elements inside one another, outermost first, and a log of the taps that they got. */
function nest(...steps: { tag?: string; root?: boolean; tap?: TapHandler | true }[]) {
  const log: number[] = []
  let parent: HTMLElement = document.body
  for (const [index, { tag = 'div', root, tap }] of steps.entries()) {
    const element = document.createElement(tag)
    if (root) addTapRoot(element)
    if (tap) {
      // Set directly, as the directive would do it. The log gets the element's index before the
      // handler of the test runs.
      element.__qvoTap = (event, target) => {
        log.push(index)
        if (tap !== true) tap(event, target)
      }
    }
    parent.append(element)
    parent = element
  }
  return { log, innermost: parent }
}

function press(element: HTMLElement, key: string) {
  // Without `cancelable`, `preventDefault` would have no effect, and the second root would click
  // again.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
  element.dispatchEvent(event)
  return event
}

test('a click reaches the handlers from the inside out, each once, across nested roots', () => {
  const { log, innermost } = nest(
    { root: true, tap: true },
    { tap: true },
    { root: true, tap: true },
    { tap: true },
    { tag: 'button', tap: true },
  )
  // The inner root, 2, calls 4 and 3 and stops short of itself. The outer root, 0, goes on from
  // there with 2 and 1.
  innermost.click()
  // The outermost element is a root; nothing outside it calls its handler.
  expect(log).toEqual([4, 3, 2, 1])
})

test('a handler that stops the event keeps it from all others', () => {
  const { log, innermost } = nest(
    { root: true },
    { tap: true },
    { root: true },
    { tap: true },
    { tap: (event) => event.stopPropagation() },
  )
  innermost.click()
  // The stop ends the walk inside the inner root, and also keeps the event from bubbling to the
  // outer one.
  expect(log).toEqual([4])
})

test('a disabled element swallows the tap for its row as well', () => {
  const { log, innermost } = nest({ root: true }, { tap: true }, { tag: 'button', tap: true })
  // A button with the real `disabled` attribute would not click at all; this one does, and the
  // walk ends at it before the row's turn.
  innermost.setAttribute('aria-disabled', 'true')
  innermost.click()
  expect(log).toEqual([])
})

test.each([
  ['div', 'Enter', 1],
  ['div', ' ', 1],
  ['div', 'a', 0],
  // These click by themselves, or take the key as text.
  ['button', 'Enter', 0],
  ['a', 'Enter', 0],
  ['input', ' ', 0],
])('on a %s the key "%s" makes %i clicks, also inside two roots', (tag, key, clicks) => {
  const tap = vi.fn()
  // Both roots hear the key. The inner one prevents the default, which tells the outer one to
  // leave it alone.
  const { innermost } = nest({ root: true }, { root: true }, { tag, tap })
  const event = press(innermost, key)
  expect(tap).toHaveBeenCalledTimes(clicks)
  expect(event.defaultPrevented).toBe(clicks > 0)
})
