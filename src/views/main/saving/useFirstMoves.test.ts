// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { createApp } from 'vue'
import { Xiangqi } from '@/core/game/xiangqi'
import { keepBoard } from '@/services/keptBoards'
import type { BoardTarget } from '../game/boardAddress'
import { openFirstBoard } from '../game/openFirstBoard'
import { useGameState } from '../game/useGameState'
import { getContentForCloud } from '../record/recordContent'
import { writeStoredRecord } from '../record/storedRecord'
import { useFirstMoves } from './useFirstMoves'
import { useLastKept } from './useLastKept'

/**
 * Two bare kings with Red to move. Its move d0d1 can't be confused with the h2e2 of the saved
 * game.
 */
const ENDING = '4k4/9/9/9/9/9/9/9/9/3K5 w'

/** A game that is wholly in its record. */
function keepSavedGame() {
  // Stored as a record without unsaved changes, so the device has an earlier game whose place the
  // new moves must take.
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  const saves = { dirty: false, scoresOnly: false, baseTree: null, saveMarks: [] }
  const about = { id: 'saved', title: '', meta: null, manual: false, owner: null }
  const record = { ...about, ...saves, content: getContentForCloud(game) }
  writeStoredRecord(record, (texts) => keepBoard(texts, false))
}

/** A visit that ends before there is more than a board. */
function visit(target: BoardTarget, move: string) {
  // The board is opened before the app is mounted, since its baseline is what useLastKept starts
  // from.
  const state = useGameState()
  const opened = openFirstBoard(state, target)
  const app = createApp({
    setup() {
      const lastKept = useLastKept(state, opened.boardBaseline)
      const flags = { hasGoneOn: () => true, isFollowed: () => false }
      useFirstMoves({ state, opened, lastKept, ...flags })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  // Played after mounting, when useFirstMoves is already at work. Nothing is awaited from here to
  // the end of the visit, so no timer gets a chance to write first.
  state.game.makeMoveByString(move)
  // The page reports its end while the component is still mounted, as in a browser.
  window.dispatchEvent(new Event('pagehide'))
  app.unmount()
}

it('keeps them in the place of a saved game that was on the board before', () => {
  setActivePinia(createPinia())
  keepSavedGame()
  visit({ kind: 'position', fen: ENDING }, 'd0d1')
  // A fresh state with no target can only show what the device kept. If the position had not
  // replaced the saved game, h2e2 would come back here.
  const next = useGameState()
  openFirstBoard(next, { kind: 'nothing' })
  expect(next.movePairList.value.map(({ move }) => move)).toEqual(['d0d1'])
})
