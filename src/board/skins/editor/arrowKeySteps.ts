/** Steps to the right and down. */
export type Steps = readonly [right: number, down: number]

const STEPS: Partial<Record<string, Steps>> = {
  ArrowUp: [0, -1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowDown: [0, 1],
}
const STEPS_WITH_SHIFT = 5

/** Null for a key that moves nothing. */
export function arrowKeySteps(event: KeyboardEvent): Steps | null {
  const { key, shiftKey, altKey, ctrlKey, metaKey } = event
  const steps = altKey || ctrlKey || metaKey ? undefined : STEPS[key]
  if (!steps) return null
  const times = shiftKey ? STEPS_WITH_SHIFT : 1
  return [steps[0] * times, steps[1] * times]
}
