// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { menuPlace } from './menuPlace'
import { useRecordMenu } from './useRecordMenu'

const viewport = { width: 400, height: 300 }
const menu = { width: 180, height: 100 }
const button = (left: number, top: number) => ({ left, top, right: left + 40, bottom: top + 40 })
const point = (x: number, y: number) => ({ left: x, top: y, right: x, bottom: y })

// The first button has its centre at 360, so the menu starts at 360 + 22 - 180 = 202 and its top
// is 60 + 8 = 68. At the foot, 288 + 100 passes the limit of 292, so the top becomes 240 - 8 - 100
// = 132.
test.each([
  ['ends at its button', button(340, 20), [202, 68]],
  ['begins at its button on the other side', button(20, 20), [18, 68]],
  ['stands over a button at the foot', button(340, 240), [202, 132]],
  ['has a corner at the pointer', point(100, 50), [100, 50]],
  ['turns away from the edges', point(300, 250), [120, 150]],
])('a menu %s', (_what, anchor, [left, top]) => {
  expect(menuPlace(anchor, menu, viewport)).toMatchObject({ left, top })
})

// A click has no pointer place, so the element itself is the anchor and is compared by identity.
// Closing keeps target and anchor; the last press opens again only because show is false by then.
test('a second press on the same button closes, one for another record moves the menu', () => {
  const { show, target, open } = useRecordMenu<string>()
  const [first, second] = [document.createElement('button'), document.createElement('button')]
  const press = (element: Element, record: string) => {
    open(record, new MouseEvent('click'), element)
    return [show.value, target.value]
  }
  expect(press(first, 'a')).toEqual([true, 'a'])
  expect(press(second, 'b')).toEqual([true, 'b'])
  expect(press(second, 'b')).toEqual([false, 'b'])
  expect(press(second, 'b')).toEqual([true, 'b'])
})
