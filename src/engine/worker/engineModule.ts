/** A running engine, as the loader script of a build hands it out. */
export interface EngineModule {
  sendCommand(command: string): void
  terminate?(): void
  wasmMemory?: WebAssembly.Memory
}

type ReceiveInstance = (instance: WebAssembly.Instance, module: WebAssembly.Module) => void

/** What the loader script is given. */
export interface EngineModuleOptions {
  nnueBuffer: Uint8Array
  onReceiveStdout(line: string): void
  onReceiveStderr(line: string): void
  onExit(code: number): void
  onAbort(what: unknown): void
  setStatus(text: string): void
  locateFile(file: string): string
  wasmMemory?: WebAssembly.Memory
  /** The script that the engine's threads run. */
  mainScriptUrlOrBlob?: string
  instantiateWasm?(imports: WebAssembly.Imports, receive: ReceiveInstance): object
}

export type EngineFactory = (options: EngineModuleOptions) => Promise<EngineModule>
