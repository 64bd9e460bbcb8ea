/** What is counted for each configuration of the engine. */
const NOTHING_COUNTED = {
  dispatched: 0,
  inFlight: 0,
  bestmoveReceived: 0,
  applied: 0,
  cancelled: 0,
  noLegalMove: 0,
  positionChanged: 0,
  invalidMove: 0,
  noResult: 0,
  applyError: 0,
  engineTerminated: 0,
  resumedWithoutProbe: 0,
  probedJobs: 0,
  recoveredJobs: 0,
  restartedJobs: 0,
  unclosedIncidents: 0,
  suppressedIncidents: 0,
  hiddenJobs: 0,
  incidents: 0,
}

export type Counts = Record<keyof typeof NOTHING_COUNTED, number>
export type CounterName = keyof Counts

export function emptyCounts(): Counts {
  return { ...NOTHING_COUNTED }
}

/** Where each outcome of a search is counted. */
export const OUTCOME_COUNTERS = {
  applied: 'applied',
  cancelled: 'cancelled',
  no_legal_move: 'noLegalMove',
  position_changed: 'positionChanged',
  invalid_move: 'invalidMove',
  no_result: 'noResult',
  apply_error: 'applyError',
  engine_terminated: 'engineTerminated',
} as const satisfies Record<string, CounterName>

/** What became of a search and of its move. */
export type SearchOutcome = keyof typeof OUTCOME_COUNTERS
