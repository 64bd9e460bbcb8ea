/** The folder of all builds; a build's own is named after its variant. */
export const BUILDS: string

export interface NodeEngine {
  engine: {
    sendCommand: (command: string) => void
    terminate: () => void
    wasmMemory: WebAssembly.Memory
  }
  /** Answers all lines up to the first that begins with `ending`. */
  ask: (commands: readonly string[], ending: string) => Promise<string[]>
  search: (position: string, go: string) => Promise<string[]>
}

export function openEngine(folder: string): Promise<NodeEngine>
