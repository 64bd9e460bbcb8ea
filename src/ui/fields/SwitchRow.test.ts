// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { showComponent } from '../../../tests/support/showComponent'
import SwitchRow from './SwitchRow.vue'

// Clicks a mounted row on its words and on its switch and collects what it answers.
it('answers once, by its switch as by its words, and not at all while it is off limits', async () => {
  const heard: boolean[] = []
  const onChange = (on: boolean) => heard.push(on)
  const row = showComponent(SwitchRow, { title: 'Sounds', on: false, disabled: false, onChange })
  row.find('b').click()
  row.find('button').click()
  await row.update({ disabled: true })
  row.find('b').click()
  // Nothing feeds the answer back into the on property, so both clicks answer true; a click heard
  // twice would add another entry.
  expect(heard).toEqual([true, true])
})
