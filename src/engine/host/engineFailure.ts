import type { FailureTrace } from '../worker/messages'

/** Why an engine worker is of no more use. */
export interface EngineFailure {
  text: string
  /** What the worker was doing, when it told itself. */
  stage?: string
  isTimeout?: boolean
  errName?: string
  stack?: string | null
  /** A file didn't come, most likely for want of a network. The engine itself is well. */
  isFileLost?: boolean
  /** A file that couldn't be loaded. */
  url?: string
  /** Line and column of the fault in a script. */
  line?: string
  /** What the worker knew, when it told itself. */
  trace?: FailureTrace
}
