// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { MARK_KEY, newMark, readBeside, writeBeside, writeMark } from '@/services/boardStorage'
import { NO_TEXTS, TREE_KEY } from '@/services/boardTexts'
import { keepBoard, takeKeptBoard } from '@/services/keptBoards'
import { showComponent } from '../../../../tests/support/showComponent'
import { useKeptBoard } from './useKeptBoard'

// The other tab writes its mark first and its texts after the event. An answer given at once would
// miss those texts; the delay of 50 ms, held by the fake timers, lets them arrive.
it('answers another tab once all that it changes is there, so that neither loses a game', () => {
  vi.useFakeTimers()
  takeKeptBoard(false)
  keepBoard({ [TREE_KEY]: 'own' }, true)
  const setup = () => void useKeptBoard(vi.fn(), vi.fn())
  showComponent({ setup, render: () => null }, {})

  const other = { ...newMark(), atStake: true, texts: NO_TEXTS }
  writeMark('device', newMark())
  window.dispatchEvent(new StorageEvent('storage', { key: MARK_KEY }))
  writeBeside([other])
  vi.runAllTimers()
  vi.useRealTimers()
  // Both boards must be there: the own text, and the other tab's entry, whose tree text is null.
  expect(readBeside().map(({ texts }) => texts[TREE_KEY])).toEqual(['own', null])
})
