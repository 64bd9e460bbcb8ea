// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { closeTopPopup } from './closeTopPopup'

it('closes what lies on top, a dialog by its cancel button', () => {
  const closed: string[] = []
  document.body.innerHTML = `
    <div id="sheet" class="van-overlay" style="z-index: 2001"></div><div class="van-popup"></div>
    <div id="dialog" class="van-overlay" style="z-index: 2003"></div>
    <div class="van-popup"><button id="cancel" data-cancel></button></div>
    <div id="gone" class="van-overlay" style="z-index: 2005; display: none"></div>
    <div class="van-popup"></div>`
  // Does what the kit would do on a click: from the cancel button it finds the popup around it,
  // from a veil the popup that follows.
  document.body.addEventListener('click', ({ target }) => {
    if (!(target instanceof HTMLElement)) return
    closed.push(target.id)
    const popup = target.closest('.van-popup') ?? target.nextElementSibling
    popup?.remove()
  })
  // The third call answers false although one veil has the highest z-index, 2005: it is hidden and
  // doesn't count.
  expect([closeTopPopup(), closeTopPopup(), closeTopPopup()]).toEqual([true, true, false])
  expect(closed).toEqual(['cancel', 'sheet'])
})
