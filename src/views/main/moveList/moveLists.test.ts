// @vitest-environment happy-dom
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import { showComponent } from '../../../../tests/support/showComponent'
import type { MoveEntry } from '@/analysis/moveEntry'
import { Xiangqi } from '@/core/game/xiangqi'
import { i18n } from '@/locales'
import { addTapRoot, installTapDirectives } from '@/ui/taps/tap'
import { listEntries } from '../game/moveEntries'
import MoveList from './MoveList.vue'
import MoveListDual from './MoveListDual.vue'
import { moveRounds } from './moveRounds'
import RowBlock from './RowBlock.vue'

beforeAll(() => addTapRoot(document.body))

/** Horses that go out and come home. */
function playedGame(length: number): readonly MoveEntry[] {
  const game = new Xiangqi()
  // After these four moves both horses are home again, so the cycle can repeat for a game of any
  // length.
  const moves = ['b0c2', 'b9c7', 'c2b0', 'c7b9']
  for (let move = 0; move < length; move++) game.makeMoveByString(moves[move % moves.length])
  return listEntries(game.moveTree, game.language)
}

/**
 * Mounts either list with the same props and spies; the two-column list gets its moves paired by
 * `moveRounds`. Nothing here updates the props after mounting.
 */
function show(
  list: 'one column' | 'two columns',
  moves: readonly MoveEntry[],
  currentMoveId: string,
) {
  const onSelect = vi.fn()
  const onBadgeClick = vi.fn()
  const props = {
    currentMoveId,
    // Every move gets a badge, so the place of a badge in the page equals the place of its move.
    badgeKind: () => 'mistake' as const,
    badgeText: () => '?',
    onSelect,
    onBadgeClick,
  }
  const host = document.body.appendChild(document.createElement('div'))
  const app = createApp(() =>
    list === 'one column'
      ? h(MoveList, { ...props, moves })
      : h(MoveListDual, { ...props, rounds: moveRounds(moves) }),
  )
  app.use(installTapDirectives).use(i18n).mount(host)
  onTestFinished(() => app.unmount())
  return { host, onSelect, onBadgeClick }
}

test.each(['one column', 'two columns'] as const)(
  'in %s a row and its badge are two things to tap',
  (list) => {
    const moves = playedGame(3)
    const { host, onSelect, onBadgeClick } = show(list, moves, moves[0].moveId)
    host.querySelectorAll<HTMLElement>('.badge')[1].click()
    expect(onBadgeClick.mock.calls).toEqual([[moves[1]]])
    // Must come before the tap on the row below, which does call `onSelect`.
    expect(onSelect).not.toHaveBeenCalled()

    host.querySelectorAll<HTMLElement>('.words')[2].click()
    // Compares all calls so far, so a late selection by the badge would show up here too.
    expect(onSelect.mock.calls).toEqual([[moves[2]]])
  },
)

test.each(['one column', 'two columns'] as const)(
  'in %s a long game draws the rows around its current move',
  (list) => {
    const moves = playedGame(1000)
    const { host } = show(list, moves, moves[600].moveId)
    expect(host.querySelectorAll('[aria-current]')).toHaveLength(1)
    // Move 601 is in round 301, so both lists have far more rows than are drawn. The limit leaves
    // room for two blocks of 40 rows, not for three.
    expect(host.querySelectorAll('li').length).toBeLessThan(100)
  },
)

test('rows that nobody sees are there for as long as one of them has the focus', async () => {
  // A functional component without declared props receives all attributes as props, so `needed`
  // arrives here.
  const Rows = ({ needed }: { needed: boolean }) =>
    h(RowBlock, { rows: 2, needed }, () => [h('button'), h('button')])
  const { host, find, update } = showComponent(Rows, { needed: true })
  find('button').focus()
  await update({ needed: false })
  // The first button loses the focus before the second has it; the block must not drop its rows in
  // between.
  find('button', 1).focus()
  // Vue removes elements only with its next render, so without this wait the check could pass too
  // early.
  await nextTick()
  expect(document.activeElement).toBe(find('button', 1))
  find('button', 1).blur()
  await nextTick()
  expect(host.querySelector('button')).toBeNull()
})

test('back at the first move, the list comes to rest on the start before it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const moves = playedGame(20)
  const { find, update } = showComponent(MoveList, {
    moves,
    currentMoveId: moves[19].moveId,
    badgeKind: () => null,
    badgeText: () => '',
  })
  const rows = find('.rows')
  // Has to precede the update, whose scrolling reads these sizes.
  giveHeights(rows)
  await update({ currentMoveId: moves[0].moveId })
  // Covers the 300 ms of settling and the 250 ms of scrolling. The async variant also lets
  // promises run between the timers.
  await vi.advanceTimersByTimeAsync(1000)
  // The first move stands at 26, below the start row. Centring it in a box of 260 would need 26 -
  // 117, which is below 0 and becomes 0.
  expect(rows.scrollTop).toBe(0)
})

/** The test's page has no layout. */
function giveHeights(list: HTMLElement) {
  const rowHeight = 26
  const placeOf = (row: HTMLElement) => [...list.querySelectorAll('.row')].indexOf(row)
  // On the prototype, so that rows drawn later have a height as well.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(rowHeight)
  // A plain function, because an arrow function would not get the element as `this`.
  vi.spyOn(HTMLElement.prototype, 'offsetTop', 'get').mockImplementation(function (
    this: HTMLElement,
  ) {
    return placeOf(this) * rowHeight
  })
  vi.spyOn(list, 'clientHeight', 'get').mockReturnValue(10 * rowHeight)
  // The start row and the 20 moves.
  vi.spyOn(list, 'scrollHeight', 'get').mockReturnValue(21 * rowHeight)
  onTestFinished(() => void vi.restoreAllMocks())
}
