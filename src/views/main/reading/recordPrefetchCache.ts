import { isLongAgo } from '@/core/isLongAgo'
import { latestOnly } from '@/core/latestOnly'
import { cloneJson } from '@/core/records/jsonValue'
import { utf8Size } from '@/services/utf8'

const MOST_ENTRIES = 8
const MOST_BYTES = 4 * 1024 * 1024
const MOST_IDS_AHEAD = 5

interface RecordSource<Reply> {
  detail: (id: string) => Promise<Reply>
  batch: (ids: readonly string[]) => Promise<ReadonlyMap<string, Reply>>
}

/** Has the records at hand that are about to be read. What it hands out may be changed freely. */
export function createRecordPrefetchCache<Reply extends { data: { code: number } }>({
  detail,
  batch,
}: RecordSource<Reply>) {
  /** The one that was read longest ago stands first. */
  const entries = new Map<string, { value: Reply; size: number; readAt: number }>()
  /** Requests under way. One that fails brings nothing; whoever needs the record asks again. */
  const inFlight = new Map<string, Promise<Reply | undefined>>()
  let totalSize = 0
  const contents = latestOnly()

  async function get(id: string): Promise<Reply> {
    const entry = entries.get(id)
    if (entry) {
      entries.delete(id)
      entries.set(id, entry)
      return cloneJson(entry.value)
    }
    const underWay = inFlight.get(id)
    const awaited = underWay && (await underWay)
    if (awaited) return cloneJson(awaited)
    const request = detail(id)
    void track(id, request)
    return cloneJson(await request)
  }

  function prefetch(ids: readonly string[]): void {
    const wanted = [...new Set(ids)].filter((id) => id && !has(id)).slice(0, MOST_IDS_AHEAD)
    if (wanted.length === 0) return
    const replies = requestLater(wanted)
    for (const id of wanted) {
      const reply = replies.then((found) => found?.get(id))
      void track(id, reply)
    }
  }

  /** Lets whatever the user waits for go first. */
  async function requestLater(ids: readonly string[]) {
    const isCurrent = contents.ticket()
    await new Promise((resolve) => setTimeout(resolve))
    return isCurrent() ? batch(ids) : undefined
  }

  async function track(id: string, request: Promise<Reply | undefined>): Promise<void> {
    const isCurrent = contents.ticket()
    const reply = request.catch(() => undefined)
    inFlight.set(id, reply)
    const value = await reply
    if (!isCurrent()) return
    inFlight.delete(id)
    if (value?.data.code === 0) keep(id, value)
  }

  function keep(id: string, value: Reply): void {
    const size = utf8Size(JSON.stringify(value))
    if (size > MOST_BYTES) return
    drop(id)
    entries.set(id, { value, size, readAt: Date.now() })
    totalSize += size
    for (const oldest of entries.keys()) {
      if (entries.size <= MOST_ENTRIES && totalSize <= MOST_BYTES) return
      drop(oldest)
    }
  }

  function drop(id: string): void {
    totalSize -= entries.get(id)?.size ?? 0
    entries.delete(id)
  }

  /** It is here or on its way. */
  function has(id: string): boolean {
    return entries.has(id) || inFlight.has(id)
  }

  /** It is here, but may have changed at another device since. */
  function isOld(id: string): boolean {
    const entry = entries.get(id)
    return entry !== undefined && isLongAgo(entry.readAt)
  }

  function clear(): void {
    contents.cancel()
    entries.clear()
    inFlight.clear()
    totalSize = 0
  }

  return { get, prefetch, has, isOld, clear }
}
