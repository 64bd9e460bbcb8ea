import { isFiniteNumber } from '@/core/numbers'

/** The number of an engine line, as the engine gives it: it may be missing. */
type LineNumber = number | undefined

export interface LiveInfoBatch<Row> {
  /** The engine has begun a new pass over its lines; `rows` holds all that are known. */
  newGroup: boolean
  /** By line number. */
  rows: Row[]
}

export interface LiveInfoBuffer<Row> {
  /** The search and position that the rows are about. */
  readonly key: string | null
  readonly hasPending: boolean
  latestOf(multipv: LineNumber): Row | undefined
  /** Under another key than before, the rows of the old one are dropped. */
  push(key: string, multipv: LineNumber, row: Row): void
  /** What came in since the last take; null when nothing did. */
  take(): LiveInfoBatch<Row> | null
  reset(): void
}

/** Keeps the newest row of each engine line until the screen is ready for it. */
export function createLiveInfoBuffer<Row>(): LiveInfoBuffer<Row> {
  let currentKey: string | null = null
  const latest = new Map<LineNumber, Row>()
  const pending = new Set<LineNumber>()

  function restart(key: string | null): void {
    currentKey = key
    latest.clear()
    pending.clear()
  }

  return {
    get key() {
      return currentKey
    },
    get hasPending() {
      return pending.size > 0
    },
    latestOf: (multipv) => latest.get(multipv),
    push(key, multipv, row) {
      if (key !== currentKey) restart(key)
      latest.set(multipv, row)
      pending.add(multipv)
    },
    take() {
      if (pending.size === 0) return null
      const newGroup = pending.has(1)
      const rows = [...latest]
        .filter(([multipv]) => newGroup || pending.has(multipv))
        .toSorted(([a], [b]) => lineOrder(a) - lineOrder(b))
        .map(([, row]) => row)
      pending.clear()
      return { newGroup, rows }
    },
    reset: () => restart(null),
  }
}

/** Rows without a line number come last. */
function lineOrder(multipv: LineNumber): number {
  return isFiniteNumber(multipv) ? multipv : Number.MAX_SAFE_INTEGER
}
