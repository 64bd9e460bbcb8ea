import { findOomLine, isOomText } from '../output/outOfMemory'
import type { ExitMessage } from '../worker/messages'
import type { EngineFailure } from './engineFailure'

export const RESTART_DELAY_MS = 400

/** The engine's loader is written in a syntax that this browser doesn't know. */
const UNKNOWN_SYNTAX = /Unexpected token ['"]?[.?]/
const EXIT_LIKE = /terminated with exit|ExitStatus|exit\(\d+\)/i

/** What helps after a failure. */
export type Recovery =
  | { kind: 'unsupported' }
  /** No worker may start threads here; that holds for the whole tab. */
  | { kind: 'no_threads' }
  /** The loader had better fetch the engine's module itself. */
  | { kind: 'own_module' }
  /** Threads took too much memory. `evidence` is how the engine or the browser said so. */
  | { kind: 'less_memory'; how: 'ran' | 'exited'; evidence: string }
  | { kind: 'restart'; delayMs: number }

export interface FailedRun {
  /** The worker had taken commands. */
  wasRunning: boolean
  isMulti: boolean
  /** The worker was handed a compiled module. */
  hadModule: boolean
  /** What the engine wrote as errors. */
  errorOutput: string
}

/** The first rule that fits decides. */
export function planRecovery(failure: EngineFailure, run: FailedRun): Recovery {
  const { text, stage, errName } = failure
  // Another build of the engine would miss its files as well.
  if (failure.isFileLost) return { kind: 'restart', delayMs: RESTART_DELAY_MS }
  const isStarting = !run.wasRunning
  const isScriptFault = errName === 'SyntaxError' || stage === 'init'
  if (isStarting && isScriptFault && UNKNOWN_SYNTAX.test(text)) return { kind: 'unsupported' }
  if (isStarting && run.isMulti && stage === 'init' && text.includes('Worker')) {
    return { kind: 'no_threads' }
  }
  if (isStarting && run.isMulti && run.hadModule) return { kind: 'own_module' }

  const evidence = run.isMulti ? findOomEvidence(failure, run.errorOutput) : null
  if (evidence) return { kind: 'less_memory', how: 'ran', evidence }
  return { kind: 'restart', delayMs: RESTART_DELAY_MS }
}

function findOomEvidence(failure: EngineFailure, errorOutput: string): string | null {
  const { text } = failure
  const line = findOomLineBehind(failure, errorOutput)
  if (line) return `${text}: ${line}`
  return isOomText(text) ? text : null
}

/** A bare exit doesn't say why it came: then what the engine wrote before may. */
function findOomLineBehind({ text, trace }: EngineFailure, errorOutput: string): string | null {
  if (trace) {
    const { reason, reasonClass } = trace.diagnostic
    return reasonClass === 'oom' ? reason : findOomLine(reason)
  }
  return !isOomText(text) && EXIT_LIKE.test(text) ? findOomLine(errorOutput) : null
}

export function planRecoveryFromExit(exit: ExitMessage, isMulti: boolean): Recovery {
  const { code, diagnostic, stderrTail } = exit
  const reason = diagnostic.reason || stderrTail || ''
  const isOom = diagnostic.reasonClass === 'oom' || isOomText(reason)
  if (isMulti && code !== 0 && isOom) {
    return { kind: 'less_memory', how: 'exited', evidence: `exit ${code}: ${reason}` }
  }
  return { kind: 'restart', delayMs: 0 }
}
