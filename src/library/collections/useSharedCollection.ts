/*
 * Loads a shared collection page by page and adds each page to one list. The state steers it:
 * "more" together with the end in sight starts a load, "loading" holds back the next, and the
 * other values stop the automatic loading. A new token empties the list and begins again at page
 * 1.
 */
import { type Ref, onScopeDispose, ref, watch } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { collectionsApi } from '@/services/records/collectionsApi'

const PAGE_SIZE = 50

/** A collection that is shared by its link. More of it comes whenever its end is in sight. */
export function useSharedCollection(
  token: Readonly<Ref<string>>,
  isEndInSight: Readonly<Ref<boolean>>,
) {
  /** "missing" is the server's word; without an answer the load has "failed". */
  const state = ref<'loading' | 'more' | 'complete' | 'missing' | 'failed'>('more')
  const title = ref('')
  const children = ref<Collection[]>([])
  const items = ref<GameRecord[]>([])
  const loads = latestOnly()

  watch(token, start)
  // The state is watched too: when a page arrives and the end is still in sight, the change back
  // to "more" loads another page.
  watch([isEndInSight, state], () => {
    if (isEndInSight.value && state.value === 'more') void loadNext()
  })
  onScopeDispose(loads.cancel)

  function start(): void {
    title.value = ''
    children.value = []
    items.value = []
    void loadNext()
  }

  async function loadNext(): Promise<void> {
    const isCurrent = loads.begin()
    // The page follows from what has arrived: 0 items ask for page 1, 50 for page 2. A failed load
    // adds nothing, so calling loadNext again asks for the same page.
    const page = Math.floor(items.value.length / PAGE_SIZE) + 1
    state.value = 'loading'
    try {
      const { data: reply } = await collectionsApi.getShared(token.value, page, PAGE_SIZE)
      if (!isCurrent()) return
      if (reply.code !== 0 || !reply.data) {
        state.value = 'missing'
        return
      }
      const found = reply.data.items ?? reply.data.records ?? []
      title.value = reply.data.title
      if (reply.data.children) children.value = reply.data.children
      items.value = [...items.value, ...found]
      // A short page is the last one. A list of exactly 50 takes a second load, which finds 0
      // items and completes it.
      state.value = found.length < PAGE_SIZE ? 'complete' : 'more'
    } catch {
      if (isCurrent()) state.value = 'failed'
    }
  }

  return { state, title, children, items, loadNext }
}
