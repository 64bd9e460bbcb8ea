import { type CounterName, type Counts, emptyCounts } from './counters'

const MAX_GROUPS = 7
const OTHER = 'other'

export type Facts = Record<string, unknown>

/** The counters of one configuration. */
export interface StatsGroup {
  config: Facts
  key: string
  counts: Counts
  /** Snapshots sent so far. */
  seq: number
  /** Changed since the last snapshot. */
  dirty: boolean
}

/** The counters of one day. */
export class StatsPeriod {
  incidents = 0
  activeJobs = 0
  readonly groups = new Map<string, StatsGroup>()

  constructor(
    readonly id: string,
    readonly startedAt: number,
  ) {}

  /** A day with very many configurations counts the later ones together. */
  groupOf(config: Facts, otherConfig: Facts): StatsGroup {
    const text = JSON.stringify(config)
    const known = this.groups.get(text)
    if (known) return known
    if (this.groups.size < MAX_GROUPS) return this.addGroup(text, config)
    return this.groups.get(OTHER) ?? this.addGroup(OTHER, { ...otherConfig, other: true })
  }

  private addGroup(name: string, config: Facts): StatsGroup {
    const key = `${this.id}:stats:${this.groups.size}`
    const group = { config, key, counts: emptyCounts(), seq: 0, dirty: false }
    this.groups.set(name, group)
    return group
  }
}

export function count(group: StatsGroup, counter: CounterName, by = 1): void {
  group.counts[counter] += by
  group.dirty = true
}
