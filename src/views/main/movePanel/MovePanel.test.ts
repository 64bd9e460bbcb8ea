// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { ScoreType } from '@/core/evaluation/score'
import { Xiangqi } from '@/core/game/xiangqi'
import { navigateLine } from '@/analysis/review/moveNavigation'
import { buildMovePanelData } from '@/analysis/review/movePanelData'
import { showComponent } from '../../../../tests/support/showComponent'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import MovePanel from './MovePanel.vue'

/**
 * `isThoroughDone` answers true for whatever it is asked, which is why the first test sets
 * `thoroughDone` back to false by hand.
 */
const CONTEXT = { language: 'en-US', scoreType: ScoreType.ELO, isThoroughDone: () => true }

it.each(['', 'card', 'thorough'])('with "%s" running, offers what can be begun', (busyAction) => {
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  const data = buildMovePanelData(game.moveTree, CONTEXT)
  const begun = { onSaveCard: vi.fn(), onThorough: vi.fn(), onThoroughSettings: vi.fn() }
  const { find } = showComponent(MovePanel, {
    docked: true,
    panel: { ...data, canSaveCard: true, thoroughDone: false },
    navigation: navigateLine(game.moveTree),
    busyAction,
    ...begun,
  })
  for (const control of ['.save', '.thorough .search', '.thorough .icon-button']) {
    find(control).click()
  }
  // A running action blocks all three controls, not only its own: while a card is being made,
  // neither the search nor its settings can be opened.
  const times = busyAction ? 0 : 1
  for (const listener of Object.values(begun)) expect(listener).toHaveBeenCalledTimes(times)
})

it('of a thousand variations, draws those around the current one', () => {
  const start = new Xiangqi().moveTree
  // The siblings all carry the same move, so the current row can be told only by its `moveId`.
  start.next = Array.from({ length: 1000 }, () => new MoveTreeNode({ move: 'h2e2' }, start))
  // Far from both ends, so a panel that drew just the first or the last rows would miss it.
  const current = start.next[600]
  const { find } = showComponent(MovePanel, {
    docked: true,
    panel: buildMovePanelData(current, CONTEXT),
    navigation: navigateLine(current),
  })
  expect(find('[aria-current]').dataset.moveId).toBe(current.moveId)
  expect(find('.candidates').querySelectorAll('[data-move-id]').length).toBeLessThan(100)
})

it('leaves a note that is being typed with its move, as other devices have it and when the engine answers', async () => {
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  // Taken before the second move is played, because `game.moveTree` is then another node.
  const { moveId } = game.moveTree
  const onNote = vi.fn()
  // A function, so that a second call reads the tree again and yields the data of the move that is
  // current by then.
  const show = () => ({
    panel: buildMovePanelData(game.moveTree, CONTEXT),
    navigation: navigateLine(game.moveTree),
  })
  const { find, update } = showComponent(MovePanel, {
    docked: true,
    comment: '',
    ...show(),
    'onUpdate:comment': onNote,
  })
  // Setting `value` from a script fires no event, so the input event is sent by hand.
  const type = (text: string) => {
    const field = find('textarea') as HTMLTextAreaElement
    field.value = text
    field.dispatchEvent(new Event('input'))
  }
  find('.add').click()
  // The field reaches the DOM only with Vue's next render, so it has to be awaited before anything
  // is typed.
  await update({})
  type('Opens')
  // Another device has written further.
  await update({ comment: 'Opens the' })
  expect(find('textarea')).toHaveProperty('value', 'Opens the')
  // Another move becomes current and brings its own empty comment while the field is still in use.
  // What is typed next must be reported with the `moveId` of the first move, or it would end up as
  // a note on the engine's answer.
  game.makeMoveByString('h9g7')
  await update({ ...show(), comment: '' })
  type('Opens the centre')
  expect(onNote.mock.lastCall).toEqual(['Opens the centre', moveId])
})
