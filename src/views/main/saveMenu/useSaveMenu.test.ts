// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { ref, shallowRef } from 'vue'
import type { CloudSaveStatus } from '../record/useRecordSaving'
import { useSaveMenu } from './useSaveMenu'

interface Board {
  id?: string
  shared?: object
  isDirty?: boolean
  status?: CloudSaveStatus
}

it.each<[string, Board, string[]]>([
  ['a new game', {}, ['saveRecord']],
  ["somebody else's game", { shared: {} }, ['forkRecord']],
  ['a saved game', { id: 'a' }, ['editRecordInfo', 'saveAsNew']],
  ['a changed game', { id: 'a', isDirty: true }, ['saveNow', 'editRecordInfo', 'saveAsNew']],
  [
    'a game that could not be saved',
    { id: 'a', isDirty: true, status: 'error' },
    ['retrySave', 'editRecordInfo', 'saveAsNew'],
  ],
])(
  'offers for %s what can become of it',
  (_, { id, shared, isDirty = false, status = 'idle' }, offered) => {
    const { sharePopoverOptions } = useSaveMenu({
      record: {
        currentRecordId: ref(id ?? null),
        readonlyRecord: shallowRef(shared ?? null),
        isDirty: ref(isDirty),
        cloudSaveStatus: ref(status),
        openSaveDialog: () => {},
        saveAsNewRecord: () => {},
        saveNow: () => {},
        forkReadonlyRecord: async () => {},
      },
      openShareSheet: () => {},
    })
    const values = sharePopoverOptions.value.map(({ value }) => value)
    expect(values).toEqual([...offered, 'openShareSheet'])
  },
)
