/*
 * Drives EngineDiagnostics with a fake clock and checks the records that it emits. search()
 * dispatches a job whose move is to be played, which makes it count. takeSent() removes what it
 * returns, so a second call sees only newer records. snapshotCounts() lets five minutes pass to
 * bring on the regular flush.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { SearchJob } from '../host/searchJob'
import { EngineDiagnostics } from './engineDiagnostics'

const CONFIGURATION = { wasmType: 'multi', hash: 64, threads: 1, actualHash: 64, actualThreads: 1 }
const DAY_MS = 24 * 60 * 60 * 1000

interface Sent {
  type: string
  stage: string
  key: string
  context: Record<string, unknown>
}

let sent: Sent[]
let diagnostics: EngineDiagnostics
let jobs: number

beforeEach(() => {
  vi.useFakeTimers()
  sent = []
  jobs = 0
  diagnostics = new EngineDiagnostics({
    emit: (type, stage, key, context) => sent.push({ type, stage, key, context }),
    base: () => ({ build: 'b1' }),
  })
  diagnostics.start()
  // Starts from a visible page: on a hidden one deadlines stand still and the timer holds the
  // counts back.
  diagnostics.lifecycle('visible', false, 'visible')
})

afterEach(() => {
  vi.useRealTimers()
})

function search(configuration = {}): SearchJob {
  jobs += 1
  const job = new SearchJob(jobs, { fen: '9/9 w', apply: true })
  diagnostics.dispatch(job, 1, { ...CONFIGURATION, ...configuration })
  return job
}

const takeSent = (stage: string) => {
  const found = sent.filter((record) => record.stage === stage)
  sent = sent.filter((record) => record.stage !== stage)
  return found.map(({ context }) => context)
}

const snapshotCounts = () => {
  vi.advanceTimersByTime(300_000)
  return takeSent('snapshot')
}

it('counts searches for each configuration, seven of them a day', () => {
  for (let hash = 1; hash <= 9; hash += 1) diagnostics.finish(search({ hash }), 'applied')
  const reports = snapshotCounts()
  // Hashes 1 to 7 get groups of their own; 8 and 9 share one, which adds a single further value.
  expect(new Set(reports.map(({ hash }) => hash)).size).toBe(8)
  // The end of search 8 sends the shared group at once as seq 1. Search 9 waits for the timer, so
  // seq 2 holds both.
  expect(reports.filter(({ other }) => other).at(-1)).toMatchObject({
    seq: 2,
    counts: { dispatched: 2, inFlight: 0, applied: 2 },
  })
})

it('moves a search to the memory that it really runs with', () => {
  const job = search()
  diagnostics.actualConfig(job, { actualHash: 32, actualThreads: 1 })
  diagnostics.finish(job, 'no_legal_move')
  // The search is moved, not copied: the old group falls back to 0.
  expect(snapshotCounts()).toMatchObject([
    { actualHash: 64, counts: { dispatched: 0, inFlight: 0 } },
    { actualHash: 32, counts: { dispatched: 1, inFlight: 0, noLegalMove: 1 } },
  ])
})

it('begins anew every day and forgets the days on which all is done', () => {
  const overnight = search()
  vi.advanceTimersByTime(DAY_MS)
  const [first] = takeSent('snapshot')
  const next = search()
  // The first period is kept while its search runs, so this end still counts there. It is sent
  // with the flush that the first end in the new period sets off.
  diagnostics.finish(overnight, 'applied')
  diagnostics.finish(next, 'applied')
  const later = takeSent('snapshot')
  expect(later[0].periodId).toBe(first.periodId)
  expect(later.at(-1)?.periodId).not.toBe(first.periodId)
})

describe('incidents', () => {
  const stall = (job: SearchJob) => diagnostics.incident(job, 'stall_no_info', {})

  it('tells how a stall began and how it ended', () => {
    const job = search()
    const incident = stall(job)
    expect(stall(job)).toBe(incident)
    diagnostics.action(job, 'isready', 'bestmove_received')
    diagnostics.output(job, 'bestmove a0a1', { outputSeq: 9, at: 1 })
    diagnostics.finish(job, 'applied')
    expect(takeSent('start')).toMatchObject([{ trigger: 'stall_no_info', jobId: 1, build: 'b1' }])
    expect(takeSent('outcome')).toMatchObject([
      { seq: 1, resolution: 'bestmove_received', searchResult: 'bestmove', moveResult: 'applied' },
    ])
  })

  it('opens three at the most', () => {
    const incidents = [search(), search(), search(), search()].map(stall)
    expect(incidents.map(Boolean)).toEqual([true, true, true, false])
    // The deadline passes within these five minutes, but it only reports on a search that is still
    // running and closes nothing, so three stay unclosed.
    expect(snapshotCounts()).toMatchObject([
      { counts: { incidents: 4, suppressedIncidents: 1, unclosedIncidents: 3 } },
    ])
  })

  it('waits for an end only while the page can be seen', () => {
    stall(search())
    vi.advanceTimersByTime(10_000)
    diagnostics.lifecycle('hidden', false, 'hidden')
    vi.advanceTimersByTime(600_000)
    diagnostics.lifecycle('pageshow', true, 'hidden')
    diagnostics.lifecycle('visible', false, 'visible')
    // Ten of the 30 seconds ran before the page was hidden and the ten minutes in between don't
    // count, which leaves 20,000 ms.
    vi.advanceTimersByTime(19_999)
    expect(takeSent('outcome')).toEqual([])
    vi.advanceTimersByTime(1)
    expect(takeSent('outcome')).toMatchObject([{ resolution: 'unresolved_at_deadline' }])
  })

  it('goes on with the search that is done again', () => {
    const lost = search()
    stall(lost)
    diagnostics.finish(lost, 'engine_terminated')
    expect(diagnostics.searchFailureStreak).toBe(1)
    const retry = search()
    // The retry has to be dispatched before it is bound, since binding needs its record.
    diagnostics.bindRetry(lost, retry)
    diagnostics.finish(retry, 'applied')
    expect(takeSent('outcome')).toMatchObject([
      { searchResult: 'terminated' },
      { moveResult: 'applied', retryOf: 1, retryJobId: 2 },
    ])
    expect(diagnostics.searchFailureStreak).toBe(0)
  })

  it('ends with the search that nobody does again', () => {
    const lost = search()
    stall(lost)
    diagnostics.finish(lost, 'engine_terminated')
    diagnostics.cancelRetry(lost)
    // The cancelled incident is closed, so its deadline adds no third outcome.
    vi.advanceTimersByTime(60_000)
    expect(takeSent('outcome').map(({ resolution }) => resolution)).toEqual([
      'pending',
      'cancelled',
    ])
  })
})

it('keeps its own faults from the engine', () => {
  vi.spyOn(diagnostics, 'now').mockImplementation(() => {
    throw new Error('clock')
  })
  expect(() => search()).not.toThrow()
  // contained() throws the fault again from a timer, so it surfaces here and not in search().
  expect(() => vi.advanceTimersByTime(0)).toThrow('clock')
})
