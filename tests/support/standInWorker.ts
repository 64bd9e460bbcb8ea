/*
 * Takes the place of the engine worker without running an engine. What the code under test posts
 * is kept in a list, and the test makes up the answers, which go out as message events. Both
 * directions are synchronous, so a test can look at the result right after a call. The list is
 * shared by posting and taking: whoever takes the commands empties it.
 */
import type { EngineSnapshot, MessageFromWorker, MessageToWorker } from '@/engine/worker/messages'

/** Stands in for the engine worker in tests: they see what it was told and say what it answers. */
export class StandInWorker extends EventTarget implements Worker {
  /**
   * These stay null, and a plain EventTarget wouldn't call them anyway. Answers reach listeners
   * that were added with addEventListener.
   */
  readonly onmessage = null
  readonly onmessageerror = null
  readonly onerror = null
  readonly received: MessageToWorker[] = []
  isTerminated = false
  /** Hears every command at once. */
  onCommand: ((command: string) => void) | null = null

  postMessage(message: MessageToWorker): void {
    this.received.push(message)
    if (message.type === 'command') this.onCommand?.(message.command)
  }

  /**
   * Just sets the flag. Messages are still recorded and answers still go out afterwards.
   */
  terminate(): void {
    this.isTerminated = true
  }

  /** The commands that it got since they were last looked at. */
  takeCommands(): string[] {
    // splice(0) empties the list in place, so messages of other types are dropped along with the
    // commands. The empty array makes flatMap leave those out of the result.
    return this.received
      .splice(0)
      .flatMap((message) => (message.type === 'command' ? message.command : []))
  }

  send(data: MessageFromWorker): void {
    this.dispatchEvent(new MessageEvent('message', { data }))
  }

  say(...lines: string[]): void {
    for (const line of lines) this.send({ type: 'stdout', line, outputSeq: 1, at: 1, jobId: null })
  }

  takeCommandsFromNowOn(): void {
    this.send({
      type: 'ready',
      capabilities: { diagnose: true },
      wasmType: '',
      usedCompiledModule: true,
      memory: { initialMB: 96, maximumMB: 256, shared: false },
      memoryErrors: [],
    })
  }

  fail(
    stage: 'init' | 'abort',
    message: string,
    snapshot?: Partial<EngineSnapshot>,
    errName?: string,
  ): void {
    this.send({ type: 'error', stage, message, stack: null, errName, ...traceOf(snapshot) })
  }

  exit(code: number, snapshot?: Partial<EngineSnapshot>): void {
    this.send({ type: 'exit', code, ...traceOf(snapshot) })
  }
}

/**
 * The snapshot is spread last, so a test names just the fields it cares about.
 */
function traceOf(snapshot: Partial<EngineSnapshot> = {}) {
  return {
    stderrTail: null,
    lastCommand: null,
    lastCommandFull: null,
    diagnostic: {
      commandSeq: 1,
      outputSeq: 1,
      at: 1,
      ready: true,
      uciok: true,
      command: '',
      stdout: [],
      stderr: [],
      reason: '',
      reasonClass: 'unknown',
      ...snapshot,
    } satisfies EngineSnapshot,
  }
}
