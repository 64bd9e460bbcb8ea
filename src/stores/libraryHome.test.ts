// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { useLibraryHomeStore } from './libraryHome'

/**
 * The tests read and write the stored text directly, so this must be the key the store uses.
 */
const KEY = 'qvo.library.home'

/**
 * The 250 characters and the share_token are there to be cut: the first test expects 200
 * characters and no token in storage.
 */
const collection = (place: number) => ({
  id: `c${place}`,
  title: 'Openings',
  kind: 'folder',
  parent_id: null,
  description: 'x'.repeat(250),
  share_token: 'secret',
})

const home = (owner: string) => ({
  owner,
  collections: Array.from({ length: 9 }, (_, place) => collection(place)),
  recent: [],
  uncategorizedCount: 3,
})

/** The store as it is after the application was opened anew. */
function reopen() {
  // A new Pinia drops the state in memory while localStorage stays, which is what a restart leaves
  // behind.
  setActivePinia(createPinia())
  return useLibraryHomeStore()
}

beforeEach(() => localStorage.clear())

it('shows at once what the last visit showed, cut to what the home needs', async () => {
  const before = reopen()
  before.remember(home('a'))
  expect(before.current).toMatchObject({ live: true })
  expect(before.current?.collections).toHaveLength(9)

  const after = reopen()
  await after.restore('a')
  expect(after.current).toMatchObject({ owner: 'a', live: false, uncategorizedCount: 3 })
  // Nine collections were remembered and shown while live; six come back from storage.
  expect(after.current?.collections).toHaveLength(6)
  expect(after.current?.collections[0]?.description).toHaveLength(200)
  expect(localStorage.getItem(KEY)).not.toContain('secret')
})

it('shows nobody the home of another user', async () => {
  reopen().remember(home('a'))
  const store = reopen()
  await store.restore('b')
  expect([store.current, store.checked]).toEqual([null, 'b'])

  // Two reads overlap. Though home a is stored, the later call for an empty owner decides what the
  // store ends up with.
  const [late, current] = [store.restore('a'), store.restore('')]
  await Promise.all([late, current])
  expect([store.current, store.checked]).toEqual([null, ''])
})

it('forgets also what is still being read when the user signs out', async () => {
  reopen().remember(home('a'))
  const store = reopen()
  // Left unawaited on purpose, so that forget runs while the read is still open. Its late result
  // must set neither current nor checked.
  const late = store.restore('a')
  store.forget()
  await late
  expect([store.current, store.checked]).toEqual([null, null])
})

// The cases are another version number, missing lists, broken JSON, and valid JSON that isn't an
// object. Each must leave the home empty without throwing.
it.each(['{"v":2,"owner":"a","collections":[],"recent":[]}', '{"v":1,"owner":"a"}', '[', '7'])(
  'passes over what it can’t read: %s',
  async (text) => {
    localStorage.setItem(KEY, text)
    const store = reopen()
    await store.restore('a')
    expect(store.current).toBeNull()
  },
)
