import type { ThinkingDetailRow, ThinkingGroup } from './thinkingDetail'

const keys = new WeakMap<ThinkingDetailRow, number>()
let count = 0

/** Tells a pass from the others for as long as its first row stays, whatever joins it or changes in it. */
export function groupKey([first]: ThinkingGroup): number {
  const key = keys.get(first) ?? count++
  keys.set(first, key)
  return key
}
