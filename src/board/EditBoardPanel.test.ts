// @vitest-environment happy-dom
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { createApp, h } from 'vue'
import { i18n } from '@/locales'
import { addTapRoot, installTapDirectives } from '@/ui/taps/tap'
import EditBoardPanel from './EditBoardPanel.vue'

const EVERY_ACTION = ['reset', 'clear', 'flip', 'mirror', 'swap', 'recognize'] as const

beforeAll(() => addTapRoot(document.body))

function show(props: InstanceType<typeof EditBoardPanel>['$props']) {
  // Inside the body, which was made the tap root above. Each call has a host of its own, so two
  // panels shown in one test don't mix their buttons or groups.
  const host = document.body.appendChild(document.createElement('div'))
  const emitted: string[] = []
  // Vue hands an event to the prop named "on" plus the capitalised event: "reset" calls onReset.
  const listeners = Object.fromEntries(
    EVERY_ACTION.map((name) => [
      `on${name[0].toUpperCase()}${name.slice(1)}`,
      () => emitted.push(name),
    ]),
  )
  const app = createApp(() => h(EditBoardPanel, { ...props, ...listeners }))
  app.use(installTapDirectives).use(i18n).mount(host)
  // Runs at the end of the test even when an expectation has failed.
  onTestFinished(() => app.unmount())

  const buttons = [...host.querySelectorAll('button')]
  // The buttons come in document order, so `emitted` records the layout as well as the wiring.
  for (const button of buttons) button.click()
  return { host, emitted, groups: host.querySelectorAll('.group').length }
}

test('each button asks for its action, in the order of the layout', () => {
  expect(show({}).emitted).toEqual(EVERY_ACTION)
  const { emitted, groups } = show({ side: true, width: 240 })
  expect(emitted).toEqual(['reset', 'clear', 'swap', 'recognize', 'flip', 'mirror'])
  expect(groups).toBe(2)
})

test('a group without actions goes with its title', () => {
  expect(show({ side: true, omit: ['flip', 'mirror'] }).groups).toBe(1)
  expect(show({ side: true, omit: EVERY_ACTION }).groups).toBe(0)
  expect(show({ omit: EVERY_ACTION }).host.textContent).not.toBe('')
})

// The rows stand on both sides of each limit: roomy begins at 196 without `side`, compact ends at
// 490 with it. Height 0 is an exception, below 490 and yet not compact.
test.each([
  { side: false, height: 195, roomy: false, compact: false },
  { side: false, height: 196, roomy: true, compact: false },
  { side: true, height: 489, roomy: false, compact: true },
  { side: true, height: 490, roomy: false, compact: false },
  { side: true, height: 0, roomy: false, compact: false },
])('lays itself out for the height: %o', ({ roomy, compact, ...props }) => {
  const { host } = show(props)
  expect(host.querySelector('.roomy') !== null).toBe(roomy)
  expect(host.querySelector('.compact') !== null).toBe(compact)
})
