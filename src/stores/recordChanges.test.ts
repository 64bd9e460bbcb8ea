// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { useRecordChangesStore } from './recordChanges'

/**
 * Spelled out here instead of imported, so the last test fails if the store goes over to another
 * key.
 */
const OPEN_RECORD_KEY = 'QIVORA_CLOUD_RECORD'

const saved: GameRecord = {
  id: 'r',
  kind: 'game',
  title: 'as the server keeps it',
  red_player: '',
  black_player: '',
  result: '',
  tags: [],
  visibility: 'link',
  share_token: 'token',
  is_owner: true,
  version: 5,
  meta: {},
  created_at: '',
  updated_at: '',
  cover_fen: '',
  move_count: 0,
}

const content = {
  v: 2,
  moveTree: '',
  ptr: { fen: '', move: '', flipBoard: false, flipHorizontal: false },
}

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
})

// The patch takes its values from the saved record, so "as sent" gives way to the server's title.
// move_count is not among the shown fields and drops out, content alone still passes on the new
// version, and a sent visibility brings share_token with it.
it.each([
  [
    { title: 'as sent', move_count: 3 },
    { title: 'as the server keeps it', version: 5 },
  ],
  [{ content }, { version: 5 }],
  [{ visibility: 'link' } as const, { visibility: 'link', share_token: 'token', version: 5 }],
])('passes on what was saved with %j', (sent, patch) => {
  const changes = useRecordChangesStore()
  changes.publish(saved, sent)
  expect(changes.change).toEqual({ id: 'r', patch })
})

it('says nothing of a change that no view shows', () => {
  const changes = useRecordChangesStore()
  changes.publish(saved, { move_count: 3 })
  // Blank ids are filtered out first, and with none left the change stays null.
  changes.removed(['', ''])
  expect(changes.change).toBeNull()
})

it('forgets the record on the board only when that one is removed', () => {
  localStorage.setItem(OPEN_RECORD_KEY, JSON.stringify({ id: 'open' }))
  const changes = useRecordChangesStore()
  // Removing another id must leave the stored record alone; only a list that includes "open"
  // clears the key.
  changes.removed(['other'])
  expect(changes.openRecordId()).toBe('open')
  changes.removed(['other', 'open'])
  expect(localStorage.getItem(OPEN_RECORD_KEY)).toBeNull()
})
