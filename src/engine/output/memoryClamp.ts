/** The options that take the engine's memory. */
export type MemoryOption = 'Hash' | 'Threads'

export interface MemoryClamp {
  option: MemoryOption
  requested: number
  actual: number
}

export function isMemoryOption(name: string | undefined): name is MemoryOption {
  return name === 'Hash' || name === 'Threads'
}

/** Reads the line by which the engine says that it had to do with less than it was told. */
export function parseMemclamp(line: string): MemoryClamp | null {
  if (!line.includes('memclamp')) return null
  const option = /\boption=(\w+)/.exec(line)?.[1]
  const requested = /\brequested=(-?\d+)/.exec(line)?.[1]
  const actual = /\bactual=(-?\d+)/.exec(line)?.[1]
  if (!isMemoryOption(option) || !requested || !actual) return null
  return { option, requested: Number(requested), actual: Number(actual) }
}
