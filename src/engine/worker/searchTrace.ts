import type { SearchTrace } from './messages'

/** Adds what an "info" line tells of a search's progress. `now` is in ms of the worker's clock. */
export function traceInfoLine(trace: SearchTrace, line: string, now: number): void {
  const depth = numberAfter('depth', line)
  const nodes = numberAfter('nodes', line)
  const time = numberAfter('time', line)
  if (depth !== undefined || nodes !== undefined) {
    const isDeeper = (depth ?? -1) > (trace.lastDepth ?? -1)
    const isLarger = (nodes ?? -1) > (trace.lastNodes ?? -1)
    trace.firstProgressAt ??= now
    trace.lastInfoAt = now
    if (isDeeper || isLarger) trace.lastProgressAt = now
  }
  trace.lastDepth = depth ?? trace.lastDepth
  trace.lastNodes = nodes ?? trace.lastNodes
  trace.engineTime = time ?? trace.engineTime
}

function numberAfter(word: string, line: string): number | undefined {
  const digits = new RegExp(`\\b${word} (\\d+)`).exec(line)?.[1]
  return digits === undefined ? undefined : Number(digits)
}
