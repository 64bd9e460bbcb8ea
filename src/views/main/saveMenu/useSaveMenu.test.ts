// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { computed, ref, shallowRef } from 'vue'
import type { CloudSaveStatus } from '../record/useRecordSaving'
import { useSaveMenu } from './useSaveMenu'

/**
 * The state of a board in short form; what a row leaves out is absent, unchanged or idle. A
 * refusal is one field here but two flags in the record: 'changed' sets isRefused alone, 'gone'
 * sets isGone as well.
 */
interface Board {
  id?: string
  shared?: object
  isDirty?: boolean
  status?: CloudSaveStatus
  refused?: 'changed' | 'gone'
  file?: 'writable' | 'readonly'
}

// The order within each list counts, as it is the order in the menu. The two refused rows also
// have the status 'error', which shows that a refusal outranks the offer to retry.
it.each<[string, Board, string[]]>([
  ['a new game', {}, ['saveRecord']],
  ['a game of a file', { file: 'writable' }, ['writeBack', 'saveRecord']],
  ['a game of a file that takes none', { file: 'readonly' }, ['saveRecord']],
  ["somebody else's game", { shared: {} }, ['forkRecord']],
  ['a saved game', { id: 'a' }, ['editRecordInfo', 'saveAsNew']],
  ['a changed game', { id: 'a', isDirty: true }, ['saveNow', 'editRecordInfo', 'saveAsNew']],
  [
    'a game that could not be saved',
    { id: 'a', isDirty: true, status: 'error' },
    ['retrySave', 'editRecordInfo', 'saveAsNew'],
  ],
  [
    'a game that was changed elsewhere',
    { id: 'a', isDirty: true, status: 'error', refused: 'changed' },
    ['saveAsNew', 'reopen', 'editRecordInfo'],
  ],
  [
    'a game that was deleted elsewhere',
    { id: 'a', isDirty: true, status: 'error', refused: 'gone' },
    ['saveAsNew'],
  ],
])(
  'offers for %s what can become of it',
  (_, { id, shared, isDirty = false, status = 'idle', refused, file }, offered) => {
    // A file of either kind sets hasExternal, but only a writable one sets canSaveExternal, so the
    // readonly row offers no writing back.
    const { sharePopoverOptions } = useSaveMenu({
      record: {
        currentRecordId: ref(id ?? null),
        readonlyRecord: shallowRef(shared ?? null),
        isDirty: ref(isDirty),
        cloudSaveStatus: ref(status),
        isRefused: ref(refused !== undefined),
        isGone: ref(refused === 'gone'),
        // The actions do nothing because no row selects an entry; only the offer is tested.
        openSaveDialog: () => {},
        saveAsNewRecord: () => {},
        saveNow: () => {},
        forkReadonlyRecord: async () => {},
      },
      writeBack: {
        hasExternal: computed(() => file !== undefined),
        canSaveExternal: computed(() => file === 'writable'),
        saveExternal: async () => true,
      },
      reopenRecord: async () => {},
      openShareSheet: () => {},
    })
    const values = sharePopoverOptions.value.map(({ value }) => value)
    // Sharing closes every menu, so it is added here once instead of in each row.
    expect(values).toEqual([...offered, 'openShareSheet'])
  },
)
