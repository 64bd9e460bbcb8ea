import { Worker } from 'node:worker_threads'
import { afterAll, beforeAll, beforeEach, expect } from 'vitest'

const LONGEST_TEST = 180_000

/** Runs in a thread of its own, since that of the tests may never get to anything again. */
const WATCH = `
  const { workerData: { tests, longest, file } } = require('node:worker_threads')
  while (Atomics.wait(tests, 0, Atomics.load(tests, 0), longest) !== 'timed-out');
  require('node:fs').writeSync(2, 'A test held its thread for good, so its process was ended: ' + file + '\\n')
  process.kill(process.pid, 'SIGKILL')`

/** For tests of code that could loop without end: there no time-out of the runner gets its turn. */
export function endWhenStuck(): void {
  const tests = new Int32Array(new SharedArrayBuffer(4))
  let watch: Worker
  beforeAll(() => {
    const file = expect.getState().testPath
    watch = new Worker(WATCH, {
      eval: true,
      workerData: { tests, longest: LONGEST_TEST, file },
    })
  })
  beforeEach(() => {
    Atomics.add(tests, 0, 1)
    Atomics.notify(tests, 0)
  })
  afterAll(() => watch.terminate())
}
