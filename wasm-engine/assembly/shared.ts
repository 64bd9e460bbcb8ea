/**
 * What threads share, in two forms: the threaded builds use atomic operations, the others plain ones
 * (an atomic wait would trap without shared memory).
 */
import { SHARED } from './memory'

const STOP: usize = SHARED + 8
const BUSY: usize = SHARED + 12
const SLEEP: usize = SHARED + 16

export function isThreaded(): bool {
  return ASC_FEATURE_THREADS
}

export function lock(address: usize): void {
  if (ASC_FEATURE_THREADS) {
    while (atomic.cmpxchg<i32>(address, 0, 1) != 0) {}
  }
}

export function unlock(address: usize): void {
  if (ASC_FEATURE_THREADS) atomic.store<i32>(address, 0)
}

export function askToStop(): void {
  if (ASC_FEATURE_THREADS) {
    atomic.store<i32>(STOP, 1)
    atomic.notify(SLEEP, -1)
  } else {
    store<i32>(STOP, 1)
  }
}

export function clearStop(): void {
  if (ASC_FEATURE_THREADS) atomic.store<i32>(STOP, 0)
  else store<i32>(STOP, 0)
}

export function mustStop(): bool {
  if (ASC_FEATURE_THREADS) return atomic.load<i32>(STOP) != 0
  return load<i32>(STOP) != 0
}

export function enterSearch(): void {
  if (ASC_FEATURE_THREADS) atomic.add<i32>(BUSY, 1)
}

export function leaveSearch(): void {
  if (ASC_FEATURE_THREADS) {
    atomic.sub<i32>(BUSY, 1)
    atomic.notify(SLEEP, -1)
  }
}

/** Sleeps until every other thread has left the search. */
export function waitForHelpers(): void {
  if (ASC_FEATURE_THREADS) {
    while (atomic.load<i32>(BUSY) > 0) doze()
  }
}

/** A search without any limit ends only when it is told to, even when nothing is left to find. */
export function waitForStop(): void {
  if (ASC_FEATURE_THREADS) {
    while (!mustStop()) doze()
  }
}

function doze(): void {
  // The word at SLEEP never changes, so that this always waits: for a notification or 5 ms.
  if (ASC_FEATURE_THREADS) atomic.wait<i32>(SLEEP, 0, 5_000_000)
}
