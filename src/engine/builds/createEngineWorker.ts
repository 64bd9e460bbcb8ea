/** A classic worker: the loader scripts of the engine builds are classic scripts. */
export function createEngineWorker(): Worker {
  return new Worker(new URL('../worker/EngineHelper.worker.ts', import.meta.url))
}
