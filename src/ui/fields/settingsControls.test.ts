// @vitest-environment happy-dom
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { type Component, createApp, h, nextTick, shallowReactive } from 'vue'
import OptionList from './OptionList.vue'
import PresetStepper from './PresetStepper.vue'
import SettingsSegments from './SettingsSegments.vue'
import TierSlider from './TierSlider.vue'
import { installControls } from '../controls'
import { addTapRoot, installTapDirectives } from '../taps/tap'

// One tap root on the body is enough, since show appends each host there.
beforeAll(() => addTapRoot(document.body))

/** Shows the control with these properties, which may change afterwards. */
function show<Props extends object>(control: Component, given: Props) {
  // Reactive, so that assigning to props.modelValue or props.disabled in a test renders the
  // control again.
  const props = shallowReactive(given)
  const host = document.body.appendChild(document.createElement('div'))
  const app = createApp(() => h(control, props))
  app.use(installTapDirectives).use(installControls).mount(host)
  onTestFinished(() => app.unmount())
  // Vue takes no clicks from the millisecond in which it began to listen.
  const shownAt = Date.now()
  // Waiting in a loop keeps show synchronous, and it lasts no longer than the clock needs to move
  // on.
  while (Date.now() === shownAt);

  // Searches stay within this host, so controls that other tests put into the body aren't found.
  const all = (selector: string) => [...host.querySelectorAll<HTMLElement>(selector)]
  const click = (selector: string, index = 0) => {
    // An index without an element clicks nothing and raises no error; the expectations have to
    // notice it.
    all(selector)[index]?.click()
    return nextTick()
  }
  return { props, all, click }
}

/** The stepper answers a value that the screen refused on the next turn. */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve))

const levels = [0, 10, 20].map((at) => ({ at, label: `level ${at}` }))

test('a slider without a value commits where it rests, and shows no thumb before', async () => {
  const onChange = vi.fn()
  const given = { max: 20, ticks: levels, modelValue: Number.NaN, onChange }
  const { props, all, click } = show(TierSlider, given)
  expect(all('.thumb')).toHaveLength(0)
  // A range input without a value rests in the middle, here at 10 between 0 and 20.
  await click('input')
  expect(onChange.mock.calls).toEqual([[10]])

  props.modelValue = 10
  await nextTick()
  await click('input')
  // The slider already holds 10, so a click that leaves it there commits nothing more.
  expect(onChange).toHaveBeenCalledTimes(1)
  // At 10 the dots of 0 and 10 are on, the one of 20 isn't.
  expect(all('.dot.on')).toHaveLength(2)
})

test('the label of a tier chooses it, unless the slider is disabled', async () => {
  const [onInput, onChange] = [vi.fn(), vi.fn()]
  const given = { max: 20, ticks: levels, modelValue: 0, disabled: false, onInput, onChange }
  const { props, click } = show(TierSlider, given)
  await click('.label', 2)
  // The label answers its tick's value, 20, not its index, and sends both input and change.
  expect([onInput.mock.calls, onChange.mock.calls]).toEqual([[[20]], [[20]]])
  props.disabled = true
  await nextTick()
  await click('.label', 1)
  expect(onChange).toHaveBeenCalledTimes(1)
})

test('segments answer every press, the chosen one included', async () => {
  const onSelect = vi.fn()
  // The two values differ only in type; a loose comparison would mark both as chosen.
  const options = [
    { value: 1, label: 'one' },
    { value: '1', label: 'text' },
  ]
  const { all, click } = show(SettingsSegments, { options, modelValue: 1, onSelect })
  expect(all('button').map((button) => button.getAttribute('aria-checked'))).toEqual([
    'true',
    'false',
  ])
  await click('button', 0)
  await click('button', 1)
  expect(onSelect.mock.calls).toEqual([[1], ['1']])
})

/**
 * Shows a stepper with the presets 1 and 3 and a custom segment, and records each value it
 * answers. The function takes plays the screen: what it returns becomes the new modelValue, so
 * returning the old value refuses the change.
 */
function showStepper(modelValue: number, takes = (value: number) => value) {
  const selected: number[] = []
  const { props, all, click } = show(PresetStepper, {
    options: [
      { value: 1, label: '1', sub: 'best', recommended: true },
      { value: 3, label: '3' },
    ],
    customLabel: 'Custom',
    modelValue,
    min: 1,
    max: 20,
    integer: true,
    onSelect(value: number) {
      selected.push(value)
      // props is set only once show has returned, so an answer given during mounting would fail
      // here.
      props.modelValue = takes(value)
    },
  })
  const field = () => {
    const [input] = all('input')
    // Gives a clear failure when the stepper is closed, and narrows the element so that its value
    // can be used.
    if (!(input instanceof HTMLInputElement)) throw new Error('There is no stepper.')
    return input
  }
  return {
    selected,
    choose: (index: number) => click('[role=radio]', index),
    chosen: () => all('[aria-checked=true]')[0]?.textContent,
    step: (by: 'plus' | 'minus') => click(`.van-stepper__${by}`),
    isOpen: () => all('.van-stepper').length > 0,
    shown: () => field().value,
    async type(text: string) {
      // Setting the value by script fires no event, so the input event is sent by hand.
      field().value = text
      field().dispatchEvent(new Event('input'))
      await nextTick()
    },
    async leave() {
      field().dispatchEvent(new Event('blur'))
      await nextTick()
    },
  }
}

test('the custom segment opens a stepper, which stays open on its way over a preset', async () => {
  const lines = showStepper(1)
  expect(lines.chosen()).toContain('best')
  // Index 2 is the custom segment, after the two presets. Opening it answers no value.
  await lines.choose(2)
  expect([lines.isOpen(), lines.selected]).toEqual([true, []])
  await lines.step('plus')
  await lines.step('plus')
  // Two steps from 1 pass 2 and reach 3. Though 3 is a preset, the stepper stays open until a
  // preset is pressed.
  expect([lines.isOpen(), lines.shown(), lines.selected]).toEqual([true, '3', [2, 3]])
  await lines.choose(0)
  expect([lines.isOpen(), lines.selected]).toEqual([false, [2, 3, 1]])
})

test('a stored value outside the range is shown without being rewritten', async () => {
  const lines = showStepper(64)
  // A correction could come a turn after mounting, so the test waits before it checks that none
  // was made.
  await nextTurn()
  expect([lines.isOpen(), lines.selected]).toEqual([true, []])
  await lines.step('minus')
  // The step starts from the limit of 20, not from the stored 64, hence 19.
  expect(lines.selected).toEqual([19])
})

test('a value that the screen refuses jumps back', async () => {
  // modelValue stays 5 whatever is asked, so no changed property tells the stepper to put its
  // field back.
  const lines = showStepper(5, () => 5)
  await lines.step('plus')
  await nextTurn()
  expect([lines.selected, lines.shown()]).toEqual([[6], '5'])
})

test('a number half typed is not a choice yet', async () => {
  const lines = showStepper(5)
  await lines.type('')
  // 120 is above the maximum of 20; it is neither answered nor cut down until the field is left.
  await lines.type('120')
  expect(lines.selected).toEqual([])
  await lines.leave()
  expect([lines.selected, lines.shown()]).toEqual([[20], '20'])
})

test('an emptied field keeps its value', async () => {
  const lines = showStepper(5)
  await lines.type('')
  await lines.leave()
  // Leaving the empty field brings back 5, not the minimum of 1, and answers nothing.
  expect([lines.selected, lines.shown()]).toEqual([[], '5'])
})

test('the arrow keys go round a list of options, and do nothing else', async () => {
  const options = ['a', 'b', 'c'].map((value) => ({ value, label: value }))
  const { all } = show(OptionList, { options })
  await nextTick()
  all('li')[0]?.focus()
  const reached = ['ArrowDown', 'ArrowUp', 'ArrowUp'].map((key) => {
    // The event must be cancelable, or defaultPrevented would stay false, and it must bubble for a
    // listener on the list to hear it from an item.
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(event)
    // A key that the list doesn't take over gives false here instead of a label.
    return event.defaultPrevented && document.activeElement?.textContent?.trim()
  })
  // From a, down reaches b, up returns to a, and up again wraps round to c.
  expect(reached).toEqual(['b', 'a', 'c'])
})
