/**
 * Records numbered, timed events in a list of limited length, whose oldest entry goes when a new
 * one exceeds the limit. An incident is itself recorded as an event, then stored with a copy of
 * the entries around its press. These stay with it after the ring has dropped them.
 */
export interface RingEntry {
  seq: number
  /** Whole milliseconds of the ring's clock. */
  t: number
  type: string
  [field: string]: unknown
}

export interface PressRecord {
  id: number
  startedAt: number
  [field: string]: unknown
}

export interface Incident {
  reason: string
  press: PressRecord
  at: number
  /** What led to it. */
  events: RingEntry[]
}

export interface EventRing {
  record(type: string, fields?: Record<string, unknown>): RingEntry
  incident(reason: string, press: PressRecord): void
  snapshot(): { events: RingEntry[]; incidents: Incident[] }
}

const LEAD_MS = 1500

/** Keeps the latest events, and with every incident the events that led to it. */
export function createEventRing(options: {
  now: () => number
  limit?: number
  incidentLimit?: number
}): EventRing {
  const { now, limit = 2500, incidentLimit = 12 } = options
  const events: RingEntry[] = []
  const incidents: Incident[] = []
  let lastSeq = 0

  function record(type: string, fields: Record<string, unknown> = {}): RingEntry {
    lastSeq += 1
    // The fixed fields come last, so that a caller's field of the same name can't replace them.
    const entry = { ...fields, seq: lastSeq, t: Math.round(now()), type }
    appendWithin(events, entry, limit)
    return entry
  }

  function incident(reason: string, press: PressRecord): void {
    const at = record('incident', { reason, pressId: press.id }).t
    // A press that began at 3600 keeps entries from 2100 on, as far as the ring still has them.
    const leadingUp = events.filter((entry) => entry.t >= press.startedAt - LEAD_MS)
    appendWithin(incidents, { reason, press: { ...press }, at, events: leadingUp }, incidentLimit)
  }

  return {
    record,
    incident,
    // New arrays, but the entries in them are the ring's own.
    snapshot: () => ({ events: [...events], incidents: [...incidents] }),
  }
}

function appendWithin<Item>(list: Item[], item: Item, limit: number): void {
  list.push(item)
  if (list.length > limit) list.shift()
}
