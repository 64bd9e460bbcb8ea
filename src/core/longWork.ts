/** Work in many small pieces, so that whoever runs it can do something else between them. */
export type Steps<Result> = Generator<void, Result, void>

/** Shorter than a frame: whoever draws or types meanwhile doesn't notice. */
const SLICE_MS = 10

export function finishAtOnce<Result>(steps: Steps<Result>): Result {
  let step = steps.next()
  while (!step.done) step = steps.next()
  return step.value
}

/** Leaves the page usable while it works. */
export async function finishBesides<Result>(steps: Steps<Result>): Promise<Result> {
  const breathe = createBreather()
  let step = steps.next()
  while (!step.done) {
    await breathe()
    step = steps.next()
  }
  return step.value
}

/** To be awaited between pieces of work: whenever these have taken long enough, the page has its turn. */
export function createBreather(): () => Promise<void> {
  let sliceEnd = performance.now() + SLICE_MS
  return async () => {
    if (performance.now() < sliceEnd) return
    await new Promise((resolve) => setTimeout(resolve))
    sliceEnd = performance.now() + SLICE_MS
  }
}
