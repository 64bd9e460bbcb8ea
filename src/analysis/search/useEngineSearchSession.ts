import { ref } from 'vue'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import { latestOnly } from '@/core/latestOnly'
import { readWhole } from '@/core/numbers'
import { useEngineStore } from '@/engine/engineStore'
import type { SearchJob, SearchResult } from '@/engine/host/searchJob'
import type { UciInfo } from '@/engine/output/uciInfo'
import { useSettingsStore } from '@/stores/settings'
import { createSearchGuard } from './createSearchGuard'
import { SearchLines, type SearchLineRows } from './searchLines'

export interface EngineSearchSessionOptions {
  /** Under which name the engine is claimed. */
  owner: string
  /** Told about every new row of the first line. */
  onCandidate?: (row: EngineMove) => void
}

export interface SessionSearch {
  fen: string
  depth?: number
  /** Milliseconds. */
  movetime?: number
  nodes?: number
  multiPv?: number
  /** Nothing searches all moves. */
  searchMoves?: readonly string[] | null
}

/**
 * Has the engine to itself for a few searches with limits and lines of their own, and gives it back as
 * the settings want it.
 */
export function useEngineSearchSession({ owner, onCandidate }: EngineSearchSessionOptions) {
  const store = useEngineStore()
  const { engineSettings } = useSettingsStore()
  const active = ref(false)
  const searches = latestOnly()
  let cancelled = false
  let current: { jobId: number; lines: SearchLines } | null = null
  let savedMultiPv = engineSettings.MultiPV
  let stopListening = () => {}
  const guard = createSearchGuard(() => store.engine?.restartWorker('stuck_search'))

  const holdsEngine = () => store.owner === owner

  function forgetSearch(): void {
    current = null
    guard.end()
  }

  /** Answers the end of the search that it stopped. */
  function begin(): Promise<SearchResult> | null {
    searches.cancel()
    cancelled = false
    forgetSearch()
    active.value = true
    store.claim(owner)
    savedMultiPv = engineSettings.MultiPV
    stopListening()
    stopListening = store.onInfo((_kind, info, job) => collectInfo(info, job))
    return store.engine?.cancelCurrent() ?? null
  }

  async function awaitPending(pending: Promise<unknown> | null): Promise<void> {
    await pending?.catch(() => {})
  }

  function end(): void {
    if (!active.value) return
    searches.cancel()
    forgetSearch()
    stopListening()
    active.value = false
    const held = holdsEngine()
    store.release(owner)
    // Somebody else may have taken the engine meanwhile, and set it as they need it.
    if (held && store.engine?.Ready) store.engine.setOption('MultiPV', savedMultiPv)
  }

  /** Until the next `begin`, no search has a result. */
  function cancel(): void {
    if (!active.value) return
    searches.cancel()
    cancelled = true
    forgetSearch()
    if (holdsEngine()) void store.engine?.cancelCurrent()
  }

  function collectInfo(info: UciInfo, job?: SearchJob): void {
    if (!current || job?.id !== current.jobId) return
    guard.hear()
    const row = current.lines.add(info)
    if (row) onCandidate?.(row)
  }

  /** Answers nothing when the search was stopped or the engine isn't there. */
  async function run(search: SessionSearch): Promise<SearchLineRows> {
    const isCurrent = searches.ticket()
    const isOver = () => !isCurrent() || !active.value || cancelled || !holdsEngine()
    if (isOver() || !(await store.waitForEngineReady()) || isOver()) return []
    const { engine } = store
    if (!engine) return []

    engine.setOption('MultiPV', readWhole(search.multiPv) || 1)
    const lines = new SearchLines()
    const job = engine.search(searchRequest(search))
    current = { jobId: job.id, lines }
    guard.begin(search.movetime ?? 0)
    const result = await job.promise
    if (!isCurrent() || current?.jobId !== job.id) return []
    forgetSearch()
    return result.cancelled ? [] : lines.rows()
  }

  function searchRequest({ fen, depth, movetime, nodes, searchMoves }: SessionSearch) {
    return {
      fen,
      depth: limit(depth),
      movetime: limit(movetime),
      nodes: limit(nodes),
      searchMoves: searchMoves?.length ? searchMoves : null,
      infinite: false,
      apply: false,
    }
  }

  return { active, begin, awaitPending, end, cancel, run }
}

function limit(value: number | undefined): number {
  return readWhole(value) || -1
}
