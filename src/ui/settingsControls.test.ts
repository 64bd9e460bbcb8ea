// @vitest-environment happy-dom
import { config, enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeAll, expect, test } from 'vitest'
import PresetStepper from './PresetStepper.vue'
import SettingsSegments from './SettingsSegments.vue'
import TierSlider from './TierSlider.vue'
import { installControls } from './controls'
import { addTapRoot, installTapDirectives } from './tap'

// Each component mounted below gets the tap directives and the controls from here, so no test
// passes plugins of its own.
config.global.plugins = [installTapDirectives, installControls]
/**
 * Clicks bubble to the root on the body only from elements that are attached to it.
 */
const attachTo = document.body

beforeAll(() => addTapRoot(document.body))
// The mounts share one body, so each test's components must be gone before the next test begins.
enableAutoUnmount(afterEach)

/** The stepper answers a value that the screen refused on the next turn. */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve))

const levels = [0, 10, 20].map((at) => ({ at, label: `level ${at}` }))

test('a slider without a value commits where it rests, and shows no thumb before', async () => {
  const slider = mount(TierSlider, { attachTo, props: { max: 20, ticks: levels } })
  expect(slider.find('.thumb').exists()).toBe(false)
  // The click moves nothing, but still has to choose 10, the middle of 0 to 20, because no value
  // was set before.
  await slider.find('input').trigger('click')
  expect(slider.emitted('change')).toEqual([[10]])

  await slider.setProps({ modelValue: 10 })
  await slider.find('input').trigger('click')
  // The value now equals the resting place, so the second click adds no change to the first.
  expect(slider.emitted('change')).toHaveLength(1)
  expect(slider.findAll('.dot.on')).toHaveLength(2)
})

test('the label of a tier chooses it, unless the slider is disabled', async () => {
  const slider = mount(TierSlider, { attachTo, props: { max: 20, ticks: levels, modelValue: 0 } })
  await slider.findAll('.label')[2]?.trigger('click')
  // Matches only the named events, since the wrapper may have recorded others, such as the click
  // itself.
  expect(slider.emitted()).toMatchObject({ input: [[20]], change: [[20]] })
  await slider.setProps({ disabled: true })
  await slider.findAll('.label')[1]?.trigger('click')
  expect(slider.emitted('change')).toHaveLength(1)
})

test('segments answer every press, the chosen one included', async () => {
  // The number 1 and the text '1' would both count as chosen under a loose comparison.
  const options = [
    { value: 1, label: 'one' },
    { value: '1', label: 'text' },
  ]
  const segments = mount(SettingsSegments, { attachTo, props: { options, modelValue: 1 } })
  const buttons = segments.findAll('button')
  expect(buttons.map((button) => button.attributes('aria-checked'))).toEqual(['true', 'false'])
  // The test never updates the value, so the first button is already the chosen one when it is
  // pressed.
  for (const button of buttons) await button.trigger('click')
  expect(segments.emitted('select')).toEqual([[1], ['1']])
})

/**
 * Plays the screen around the stepper: `takes` turns each value selected into the one that is
 * handed back. By default that is the same value; a function that returns the old one acts as a
 * refusal.
 */
function mountStepper(modelValue: number, takes = (value: number) => value) {
  const stepper = mount(PresetStepper, {
    attachTo,
    props: {
      options: [
        { value: 1, label: '1', sub: 'best', recommended: true },
        { value: 3, label: '3' },
      ],
      customLabel: 'Custom',
      modelValue,
      min: 1,
      max: 20,
      integer: true,
      onSelect: (value: number) => void stepper.setProps({ modelValue: takes(value) }),
    },
  })
  return {
    selected: () => stepper.emitted('select')?.flat() ?? [],
    // Index 0 and 1 are the presets, 2 is the custom segment behind them.
    choose: (index: number) => stepper.findAll('[role=radio]')[index]?.trigger('click'),
    chosen: () => stepper.find('[aria-checked=true]').text(),
    step: (by: 'plus' | 'minus') => stepper.find(`.van-stepper__${by}`).trigger('click'),
    type: (text: string) => stepper.find('input').setValue(text),
    leave: () => stepper.find('input').trigger('blur'),
    isOpen: () => stepper.find('.van-stepper').exists(),
    shown: () => stepper.find('input').element.value,
  }
}

test('the custom segment opens a stepper, which stays open on its way over a preset', async () => {
  const lines = mountStepper(1)
  expect(lines.chosen()).toContain('best')
  await lines.choose(2)
  // Opening the stepper selects nothing by itself.
  expect([lines.isOpen(), lines.selected()]).toEqual([true, []])
  await lines.step('plus')
  await lines.step('plus')
  // From 1 the steps give 2 and 3. The 3 is a preset as well, yet the stepper must not close under
  // the finger.
  expect([lines.isOpen(), lines.shown(), lines.selected()]).toEqual([true, '3', [2, 3]])
  await lines.choose(0)
  expect([lines.isOpen(), lines.selected()]).toEqual([false, [2, 3, 1]])
})

test('a stored value outside the range is shown without being rewritten', async () => {
  const lines = mountStepper(64)
  // Leaves time for a late correction, which would show up as a selection.
  await nextTurn()
  expect(lines.isOpen()).toBe(true)
  expect(lines.selected()).toEqual([])
  await lines.step('minus')
  // The step counts from the maximum: 64 is held to 20, and one less is 19, not 63.
  expect(lines.selected()).toEqual([19])
})

test('a value that the screen refuses jumps back', async () => {
  const lines = mountStepper(5, () => 5)
  await lines.step('plus')
  await nextTurn()
  expect([lines.selected(), lines.shown()]).toEqual([[6], '5'])
})

test('a number half typed is not a choice yet', async () => {
  const lines = mountStepper(5)
  await lines.type('')
  await lines.type('120')
  // Neither the empty field nor 120, which is above the maximum of 20, is reported while typing.
  // Leaving the field brings 120 down to 20 and selects it once.
  expect(lines.selected()).toEqual([])
  await lines.leave()
  expect([lines.selected(), lines.shown()]).toEqual([[20], '20'])
})
