import { expect, test } from 'vitest'
import { describeEvent, errorFacts, sourceRef } from './errorFacts'

// The query is cut off, a missing line becomes 0, and a column of 0 is left out. Without a file
// there is no source at all.
test.each([
  [['/assets/main?v=2', 10, 5], '/assets/main:10:5'],
  [['/assets/main', undefined, 0], '/assets/main:0'],
  [['', 10, 5], undefined],
] as const)('source of %j', ([file, line, column], text) => {
  expect(sourceRef(file, line, column)).toBe(text)
})

// The stack is cut to 800 characters. Only values that aren't errors get an errType, and null
// gives no facts.
test('the facts of whatever was thrown', () => {
  const error = new TypeError('broken')
  error.stack = 'x'.repeat(1000)
  expect(errorFacts(error)).toEqual({ errName: 'TypeError', stack: 'x'.repeat(800) })
  expect(errorFacts('text')).toEqual({ errType: 'string' })
  expect(errorFacts(new Event('error'))).toMatchObject({ errType: 'Event' })
  expect(errorFacts(null)).toEqual({})
  const hostile = {
    name: 'Hostile',
    // The name is read before the stack, so it survives when this getter throws; errType would
    // come after and is missing.
    get stack() {
      throw new Error('unreadable')
    },
  }
  expect(errorFacts(hostile)).toEqual({ errName: 'Hostile' })
})

/**
 * An event that was never dispatched has a null target, so an own property covers the inherited
 * getter.
 */
function eventFrom(target: object): Event {
  const event = new Event('error')
  Object.defineProperty(event, 'target', { value: target })
  return event
}

/**
 * Object.prototype.toString reads this symbol, so a plain object passes for the named class.
 */
const tagged = (tag: string, fields: object) => ({ ...fields, [Symbol.toStringTag]: tag })

test.each([
  [new Event('abort'), "Event 'abort'"],
  [
    eventFrom(tagged('HTMLScriptElement', { src: '/assets/x?v=1' })),
    "Event 'error' from HTMLScriptElement /assets/x",
  ],
  [
    eventFrom(tagged('XMLHttpRequest', { status: 0, responseURL: '' })),
    "Event 'error' from XMLHttpRequest status=0",
  ],
  [
    eventFrom(tagged('XMLHttpRequest', { status: 502, responseURL: 'https://a.b/c?token=d' })),
    "Event 'error' from XMLHttpRequest status=502 url=https://a.b/c",
  ],
  [
    eventFrom(tagged('IDBRequest', { error: { message: 'full' } })),
    "Event 'error' from IDBRequest Error: full",
  ],
  [new Error('no event'), null],
])('an event in place of an exception: %#', (value, text) => {
  expect(describeEvent(value)).toBe(text)
})
