/*
 * Keeps a JobRecord for each dispatched search and turns the calls about it into two kinds of
 * records. Counts gather in a StatsGroup for each configuration within a period of 24 hours, and
 * go out as 'engine_stats' when a flush finds them changed. Incidents go out as 'engine_diag': one
 * start, then one or more outcomes. dispatch() has to come first, since output, progress and
 * finish do nothing for a job without a record. The first finish() settles the outcome for good.
 */
import { isFiniteNumber } from '@/core/numbers'
import type { SearchJob } from '../host/searchJob'
import type { UciInfo } from '../output/uciInfo'
import type { EngineSnapshot } from '../worker/messages'
import { contained } from './contained'
import { type CounterName, OUTCOME_COUNTERS, type SearchOutcome } from './counters'
import { Incident } from './incident'
import { type EngineConfiguration, JobRecord, type TimerFacts } from './jobRecord'
import { PageVisibility } from './pageVisibility'
import { type Facts, type StatsGroup, StatsPeriod, count } from './statsPeriod'

const PERIOD_MS = 24 * 60 * 60 * 1000
const FLUSH_INTERVAL_MS = 300_000
/**
 * Limits both the incidents begun in one period and those open at the same time, whichever period
 * they began in.
 */
const MAX_INCIDENTS = 3
const SCHEMA = 2

export interface DiagnosticsOptions {
  emit: (type: string, stage: string, eventKey: string, context: Facts) => void
  /** What every record carries about the application. */
  base: () => Facts
  /** Milliseconds since the page began. */
  now?: () => number
  /** Milliseconds of the wall clock. */
  wall?: () => number
  policy?: string
}

/**
 * Follows every search from its start to what became of its move. Counts them for each configuration, and
 * tells of each stall and failure how it began and how it ended.
 */
export class EngineDiagnostics {
  readonly now: () => number
  readonly wall: () => number
  /** Names the rules by which stalls are watched for. */
  readonly policy: string
  /** Searches lost in a row. */
  searchFailureStreak = 0

  private readonly emitRecord: DiagnosticsOptions['emit']
  private readonly describeApp: () => Facts
  /**
   * Sets the period ids of this instance apart from those of others. Padded because a random
   * fraction may have fewer than eight digits in base 36.
   */
  private readonly prefix = Math.random().toString(36).slice(2, 10).padEnd(8, '0')
  /**
   * Weak, so a record goes when its job does and nobody has to remove it.
   */
  private readonly records = new WeakMap<SearchJob, JobRecord>()
  private readonly openIncidents = new Set<Incident>()
  private readonly page = new PageVisibility()
  /**
   * Oldest first; the last is the current one. Older ones stay only while a search or an incident
   * of theirs is open.
   */
  private periods: StatsPeriod[] = []
  private periodCount = 0
  private flushTimer: ReturnType<typeof setInterval> | undefined
  private disposed = false

  constructor({
    emit,
    base,
    now = () => performance.now(),
    wall = Date.now,
    policy = 'legacy',
  }: DiagnosticsOptions) {
    this.emitRecord = emit
    this.describeApp = base
    this.now = now
    this.wall = wall
    this.policy = policy
  }

  /**
   * The operations are fields, which binds them to this instance, so that tick can be handed to
   * setInterval. They are created before the constructor body runs and may read its values only
   * when called.
   */
  readonly start = contained(() => {
    if (this.disposed || this.flushTimer !== undefined) return
    this.flushTimer = setInterval(this.tick, FLUSH_INTERVAL_MS)
  })

  /**
   * On a hidden page the counts wait, as lifecycle() flushed them when it was hidden. A new day
   * still begins there, and that flushes too.
   */
  private readonly tick = contained(() => {
    this.rollPeriod()
    if (this.page.state !== 'hidden') this.flush()
  })

  readonly dispatch = contained(
    (job: SearchJob, workerId: number, configuration: EngineConfiguration) => {
      // The record keeps this period for life: a search that ends the next day is still counted on
      // the day it began.
      const period = this.rollPeriod()
      const now = this.now()
      const config = { ...this.baseConfig(), ...configuration }
      const { timesHidden } = this.page
      // The hidden time and the number of hidings so far are baselines; later only what exceeds
      // them is put down to this search.
      const hiddenMs = this.page.hiddenMs(now)
      // Goes up for searches that aren't to be played as well, and finish() takes it back once. It
      // keeps the period from being forgotten.
      period.activeJobs += 1
      this.records.set(
        job,
        new JobRecord(period, workerId, job, config, now, hiddenMs, timesHidden),
      )
      if (job.request.apply) this.promote(job)
    },
  )

  /** The result of the search is to be played after all. */
  readonly promote = contained((job: SearchJob) => {
    const record = this.records.get(job)
    // A second call would count the search twice, and a call after its end would leave inFlight
    // raised for good.
    if (!record || record.outcome || record.group) return
    record.group = this.trackedGroup(record)
    count(record.group, 'dispatched')
    count(record.group, 'inFlight')
    // A hiding before this point couldn't be counted, because raise() does nothing without a
    // group.
    if (this.wasInBackground(record)) this.raise(record, 'hiddenJobs')
  })

  /** The engine runs the search with less than was asked for. */
  readonly actualConfig = contained(
    (job: SearchJob, actual: Pick<EngineConfiguration, 'actualHash' | 'actualThreads'>) => {
      const record = this.records.get(job)
      if (!record || record.outcome) return
      // Changed even while the search has no group, so that a later promote() picks the right one.
      record.config = { ...record.config, ...actual }
      const before = record.group
      if (!before) return
      const after = this.trackedGroup(record)
      if (after === before) return
      // Everything counted for this search moves along, so a search that asked for 64 and got 32
      // leaves 0 behind and adds 1 there. The incident counters stay, since an incident keeps the
      // group it was opened in.
      for (const counter of ['dispatched', 'inFlight', ...record.flags] as const) {
        count(before, counter, -1)
        count(after, counter)
      }
      record.group = after
    },
  )

  readonly output = contained(
    (job: SearchJob, line: string, { outputSeq, at }: { outputSeq: number; at: number }) => {
      const record = this.records.get(job)
      if (!record) return
      record.noteOutput(line, outputSeq, at, this.now())
      if (record.searchResult === 'bestmove') this.raise(record, 'bestmoveReceived')
    },
  )

  readonly progress = contained((job: SearchJob, info: UciInfo) => {
    // Lines that give neither depth nor nodes don't count as a sign of progress.
    const tellsProgress = isFiniteNumber(info.depth) || isFiniteNumber(info.nodes)
    if (tellsProgress) this.records.get(job)?.noteInfo(info, this.now())
  })

  readonly timerFired = contained((job: SearchJob, timer: TimerFacts) => {
    const record = this.records.get(job)
    if (record) record.timer = timer
  })

  readonly lifecycle = contained((event: string, persisted: boolean, visibilityState: string) => {
    const now = this.now()
    const meaning = this.page.note(event, persisted, visibilityState, now)
    for (const incident of this.openIncidents) {
      if (meaning === 'hides') incident.pauseDeadline(now)
      if (meaning === 'shows') this.runDeadline(incident)
    }
    // A hidden page may be discarded without a further event, so this can be the last chance to
    // send.
    if (meaning === 'hides') this.flush()
  })

  /** Opens an incident for a search, or for none. null when there have been enough. */
  readonly incident = contained(
    (job: SearchJob | null, trigger: string, context: Facts, extra: Facts = {}) => {
      const record = job && this.records.get(job)
      // A further trigger for the same search gets the open incident back; it is neither counted
      // nor emitted again.
      if (record?.incident?.isOpen) return record.incident

      const period = this.rollPeriod()
      const config = { ...this.baseConfig(), ...extra }
      // A search is counted in the period of its dispatch, while the limit and the incident's
      // number go by the current period. Without a search the group is an untracked one.
      const group = record
        ? this.trackedGroup(record)
        : period.groupOf({ ...config, tracked: false }, this.baseConfig())
      // Counted before the limit is checked: four stalls give incidents 4 and suppressedIncidents
      // 1, though only three are opened.
      count(group, 'incidents')
      if (period.incidents >= MAX_INCIDENTS || this.openIncidents.size >= MAX_INCIDENTS) {
        count(group, 'suppressedIncidents')
        return null
      }
      return this.openIncident(period, group, job, trigger, { ...(!record && config), ...context })
    },
  )

  private openIncident(
    period: StatsPeriod,
    group: StatsGroup,
    job: SearchJob | null,
    trigger: string,
    context: Facts,
  ): Incident {
    period.incidents += 1
    const record = job && this.records.get(job)
    const incident = new Incident(
      `${period.id}:i${period.incidents}`,
      period,
      group,
      this.now(),
      record?.workerId ?? null,
      record?.job.id ?? null,
      this.baseConfig(),
    )
    count(group, 'unclosedIncidents')
    this.openIncidents.add(incident)
    if (record) record.incident = incident
    this.emit('engine_diag', 'start', `${incident.id}:start`, {
      schema: SCHEMA,
      seq: 1,
      periodId: period.id,
      incidentId: incident.id,
      ...this.describeJob(job, context),
      trigger,
      searchFailureStreak: this.searchFailureStreak,
    })
    // On a hidden page the deadline begins to run once lifecycle() sees the page shown.
    if (this.page.state !== 'hidden') this.runDeadline(incident)
    return incident
  }

  private runDeadline(incident: Incident): void {
    // awaitsRetry is read when the time is up, not now. A lost search that nobody repeated is
    // closed then; one that still runs keeps its incident open, so that its real end can be told
    // later.
    const expire = () =>
      this.outcome(incident, { resolution: 'unresolved_at_deadline' }, incident.awaitsRetry)
    incident.resumeDeadline(this.now(), expire)
  }

  /** Notes what is done about the search's open incident. */
  readonly action = contained(
    (job: SearchJob, action: string, resolution: string = 'pending', worker?: EngineSnapshot) => {
      const incident = this.records.get(job)?.incident
      if (!incident?.isOpen) return
      // Nothing is emitted here. The next outcome carries these values, and a later action
      // replaces them.
      incident.action = action
      incident.resolution = resolution
      incident.worker = worker ?? incident.worker
    },
  )

  /** The search went on by itself once the page was back. */
  readonly naturalResult = contained((job: SearchJob) => {
    const record = this.records.get(job)
    if (!record) return
    // Only noted for now; countOutcome() counts it if the move is applied.
    record.resumedWithoutProbe = true
    this.action(job, 'natural', 'resumed_without_probe')
  })

  /** Counts something once for the search. */
  readonly flag = contained((job: SearchJob, counter: CounterName) => {
    const record = this.records.get(job)
    if (record) this.raise(record, counter)
  })

  /** Tells how an incident stands, and closes it when that was the end of it. */
  readonly outcome = contained(
    (
      incident: Incident,
      fields: Partial<Pick<Incident, 'action' | 'resolution' | 'searchResult' | 'moveResult'>>,
      close: boolean,
    ) => {
      if (!incident.isOpen) return
      // Has to come before describe(), which reports the incident with these fields.
      Object.assign(incident, fields)
      this.emit('engine_diag', 'outcome', `${incident.id}:outcome`, incident.describe(this.now()))
      if (!close) return
      // From here on further outcomes are ignored, so the count of unclosed incidents goes down
      // once only.
      incident.isOpen = false
      incident.pauseDeadline(this.now())
      this.openIncidents.delete(incident)
      count(incident.group, 'unclosedIncidents', -1)
    },
  )

  /** What became of the search; null while that is open. */
  outcomeOf(job: SearchJob | null): SearchOutcome | null {
    // Also null for a job that was never dispatched.
    return (job && this.records.get(job)?.outcome) ?? null
  }

  readonly finish = contained(
    (job: SearchJob, outcome: SearchOutcome, source: SearchJob['resultSource'] = 'bestmove') => {
      const record = this.records.get(job)
      // The first outcome stands. A second one would take activeJobs and inFlight down twice.
      if (!record || record.outcome) return
      record.outcome = outcome
      record.period.activeJobs -= 1
      if (this.wasInBackground(record)) this.raise(record, 'hiddenJobs')
      if (record.group) this.countOutcome(record, record.group, outcome)
      if (record.incident) this.endIncident(record, record.incident, outcome, source)
      // The first end in a group is sent at once instead of with the next timer. It comes last so
      // that the record includes what was counted above.
      if (record.group?.seq === 0) this.flush()
    },
  )

  private countOutcome(record: JobRecord, group: StatsGroup, outcome: SearchOutcome): void {
    count(group, 'inFlight', -1)
    count(group, OUTCOME_COUNTERS[outcome])
    // Only searches with a group get here. Other outcomes than 'applied' leave the streak alone:
    // terminated, cancelled, terminated makes 2.
    if (outcome === 'engine_terminated') this.searchFailureStreak += 1
    if (outcome !== 'applied') return
    this.searchFailureStreak = 0
    if (record.resumedWithoutProbe) this.raise(record, 'resumedWithoutProbe')
    if (record.incident) this.raise(record, 'recoveredJobs')
  }

  private endIncident(
    record: JobRecord,
    incident: Incident,
    outcome: SearchOutcome,
    source: SearchJob['resultSource'],
  ): void {
    const isLost = outcome === 'engine_terminated'
    // A lost or cancelled search is reported as such even if a result had been noted, and a move
    // taken from the 'pv' goes before that too.
    const searchResult = isLost
      ? 'terminated'
      : outcome === 'cancelled'
        ? 'cancelled'
        : source === 'pv'
          ? 'pv'
          : record.searchResult
    // Only the loss of a search that was to be played leaves the incident open. bindRetry(),
    // cancelRetry() or the deadline decides what follows.
    incident.awaitsRetry = isLost && record.group !== null
    this.outcome(incident, { searchResult, moveResult: outcome }, !incident.awaitsRetry)
  }

  /** The second search does the lost first one again: its end is the end of the incident. */
  readonly bindRetry = contained((lost: SearchJob, retry: SearchJob) => {
    const incident = this.records.get(lost)?.incident
    const record = this.records.get(retry)
    if (!incident?.isOpen || !record) return
    incident.awaitsRetry = false
    incident.retry = { retryOf: lost.id, retryJobId: retry.id, retryWorkerId: record.workerId }
    // Both records now share the incident, so finish() for the retry closes it. With awaitsRetry
    // cleared, cancelRetry() for the lost search has no effect any more.
    record.incident = incident
  })

  readonly cancelRetry = contained((lost: SearchJob) => {
    const incident = this.records.get(lost)?.incident
    if (incident?.awaitsRetry) this.outcome(incident, { resolution: 'cancelled' }, true)
  })

  /** The state of a search, and more, for a report. */
  readonly snapshot = contained((job: SearchJob | null, extra: Facts = {}) =>
    this.describeJob(job, extra),
  )

  readonly dispose = contained(() => {
    this.disposed = true
    clearInterval(this.flushTimer)
    for (const incident of this.openIncidents) {
      this.outcome(incident, { resolution: 'disposed' }, true)
    }
    // After the incidents are closed, so that the lowered unclosedIncidents still go out.
    this.flush()
  })

  private describeJob(job: SearchJob | null, extra: Facts): Facts {
    const now = this.now()
    const record = job && this.records.get(job)
    const { state, history, visibleSince } = this.page
    return {
      ...(record?.config ?? this.baseConfig()),
      visibility: state,
      life: history,
      ...(record && {
        workerId: record.workerId,
        jobId: record.job.id,
        background: this.wasInBackground(record),
        hiddenMs: Math.round(this.page.hiddenMs(now) - record.hiddenMsBefore),
        timing: record.describeTiming(now),
      }),
      ...(visibleSince !== null && { sinceVisibleMs: Math.round(now - visibleSince) }),
      ...extra,
    }
  }

  private baseConfig(): Facts {
    return { ...this.describeApp(), watchdogPolicy: this.policy }
  }

  private trackedGroup({ period, config }: JobRecord): StatsGroup {
    return period.groupOf({ ...config, tracked: true }, this.baseConfig())
  }

  private wasInBackground({ timesHiddenBefore }: JobRecord): boolean {
    // True as well for a page that is visible again but was hidden at some time since the
    // dispatch.
    return this.page.state === 'hidden' || this.page.timesHidden > timesHiddenBefore
  }

  private raise(record: JobRecord, counter: CounterName): void {
    // Without a group no flag is set, so the counter can still be raised after promote(). The
    // flags also tell actualConfig() what to move.
    if (!record.group || record.flags.has(counter)) return
    record.flags.add(counter)
    count(record.group, counter)
  }

  /** Answers the period of this day. */
  private rollPeriod(): StatsPeriod {
    const wall = this.wall()
    const current = this.periods.at(-1)
    // A period lasts 24 hours from its first use, not until midnight. If the wall clock is set
    // back, the difference is negative and the period goes on.
    if (current && wall - current.startedAt < PERIOD_MS) return current

    // The old period is still the last one here, so it is sent but kept; a later flush drops it
    // when nothing of it is open.
    this.flush()
    this.periodCount += 1
    const next = new StatsPeriod(`${this.prefix}:${this.periodCount}`, wall)
    this.periods.push(next)
    return next
  }

  /** Sends the counters that changed, and forgets the days on which nothing is open any more. */
  private flush(): void {
    // Sending comes before the filter, or the last counts of a forgotten period would be lost.
    for (const period of this.periods) {
      for (const group of period.groups.values()) this.sendGroup(period, group)
    }
    const open = new Set(Array.from(this.openIncidents, ({ period }) => period))
    this.periods = this.periods.filter(
      (period, index) =>
        index === this.periods.length - 1 || period.activeJobs > 0 || open.has(period),
    )
  }

  private sendGroup(period: StatsPeriod, group: StatsGroup): void {
    if (!group.dirty) return
    group.dirty = false
    // Counts are totals, not differences, so a higher seq supersedes a lower one and a lost record
    // is made up for by the next change.
    group.seq += 1
    this.emit('engine_stats', 'snapshot', group.key, {
      ...group.config,
      schema: SCHEMA,
      seq: group.seq,
      periodId: period.id,
      counts: { ...group.counts },
    })
  }

  private emit(type: string, stage: string, eventKey: string, context: Facts): void {
    // Caught here and not left to contained(), so that a failing emit doesn't cut short the
    // caller, such as outcome() before it closes the incident.
    try {
      this.emitRecord(type, stage, eventKey, context)
    } catch {
      // What can't be reported is lost; the engine goes on.
    }
  }
}
