import type { EngineErrorRecord } from '../output/engineErrors'
import type { MemoryClamp } from '../output/memoryClamp'
import type { UciInfo } from '../output/uciInfo'
import type { UciOptionDecl } from '../output/uciOptions'
import type { SearchJob } from './searchJob'

/** What made the engine change its memory. */
export type OptionTrigger = 'startup' | 'setoption'

export interface MemClampFacts extends MemoryClamp {
  trigger: OptionTrigger
  /** What the engine has now. */
  hash: number | null
  threads: number | null
}

/** What the engine's owner can listen to. */
export class EngineEvents {
  /** Not raised for a search that was stopped. Without a job, the search is none of the queue's. */
  InfoEvent: ((kind: 'info', info: UciInfo, job?: SearchJob) => void) | null = null
  /** The end of a search outside the queue. */
  BestmoveEvent: ((bestmove: string, ponder: string | null) => void) | null = null
  OptionEvent: ((declared: UciOptionDecl[]) => void) | null = null
  /** The engine has introduced itself, at its first start or a later one. */
  UCIOKEvent: (() => void) | null = null
  /** Hears the same as `StatusEvent`, and first. */
  DownloadEvent: ((status: string) => void) | null = null
  StatusEvent: ((status: string) => void) | null = null
  ExitEvent: ((code: number) => void) | null = null
  /** No engine will run here, for the reason given or after too many failures. */
  GiveUpEvent: ((reason?: string) => void) | null = null
  MemClampEvent: ((clamp: MemClampFacts) => void) | null = null
  PositionRejectedEvent: ((record: EngineErrorRecord, fen: string) => void) | null = null
}

/** A listener's fault is its own: the engine goes on. */
export function raiseSafely(raise: () => void): void {
  try {
    raise()
  } catch (error) {
    console.error('A listener to the engine failed', error)
  }
}

export function tellStatus(events: EngineEvents, status: string): void {
  raiseSafely(() => events.DownloadEvent?.(status))
  raiseSafely(() => events.StatusEvent?.(status))
}
