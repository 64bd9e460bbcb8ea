import type { MemoryPlan } from '../builds/memoryPlan'

/** What the page and the engine worker say to each other. */

export interface EngineInit {
  /** Names the worker in the answers to "diagnose". */
  workerId: number
  wasmType: string
  isMulti: boolean
  /** Address of the build's loader script. */
  glueUrl: string
  /** Address of the build's folder, with the slash at its end. */
  variantBase: string
  /** The weights, moved to the worker. */
  nnue: Uint8Array<ArrayBuffer>
  /** Spares the worker the download and the compilation of the engine. */
  wasmModule?: WebAssembly.Module | null
  /** Without a plan the loader takes memory of its own. */
  memory?: MemoryPlan
  /** The global function that the loader script defines; "Pikafish" when absent. */
  factoryName?: string
}

export interface DiagnoseRequest {
  workerId: number
  jobId: number | null
  incidentId: string
}

export type MessageToWorker =
  | { type: 'init'; payload: EngineInit }
  | { type: 'command'; command: string; jobId?: number }
  | ({ type: 'diagnose' } & DiagnoseRequest)
  | { type: 'terminate' }

export type ReasonClass = 'oom' | 'nnue_invalid' | 'invalid_command' | 'unknown'

/** How far a search has come. Times are in ms of the worker's clock. */
export interface SearchTrace {
  firstProgressAt?: number
  lastInfoAt?: number
  lastProgressAt?: number
  lastDepth?: number
  lastNodes?: number
  engineTime?: number
  bestmoveAt?: number
}

/** The state of a worker, without anything of the user's games. */
export interface EngineSnapshot extends SearchTrace {
  commandSeq: number
  outputSeq: number
  at: number
  jobId?: number
  ready: boolean
  uciok: boolean
  memoryBytes?: number
  nnueBytes?: number
  command: string
  stdout: string[]
  stderr: string[]
  reason: string
  reasonClass: ReasonClass
}

/** What is told with every failure. */
export interface FailureTrace {
  diagnostic: EngineSnapshot
  stderrTail: string | null
  /** A short form of the last command. */
  lastCommand: string | null
  lastCommandFull: string | null
  lastCommandFullTruncated?: true
}

export type WorkerStage =
  | 'init'
  | 'instantiateWasm'
  | 'abort'
  | 'sendCommand'
  | 'terminate'
  | 'worker'
  | 'unhandledrejection'

export interface ReadyMessage {
  type: 'ready'
  capabilities: { diagnose: boolean }
  wasmType: string
  usedCompiledModule: boolean
  /** null when the loader took memory of its own. */
  memory: { initialMB: number; maximumMB: number; shared: boolean } | null
  memoryErrors: string[]
}

export interface ErrorMessage extends FailureTrace {
  type: 'error'
  stage: WorkerStage
  message: string
  stack: string | null
  errName?: string
}

export interface ExitMessage extends FailureTrace {
  type: 'exit'
  code: number
}

export type MessageFromWorker =
  | ReadyMessage
  | ErrorMessage
  | ExitMessage
  | { type: 'stdout'; line: string; outputSeq: number; at: number; jobId: number | null }
  | { type: 'stderr'; line: string }
  | {
      type: 'search_started'
      jobId: number | null
      actualHash: number | null
      actualThreads: number | null
    }
  | { type: 'status'; status: string }
  | { type: 'log'; message: string }
  | ({ type: 'diagnostic'; snapshot: EngineSnapshot } & DiagnoseRequest)
