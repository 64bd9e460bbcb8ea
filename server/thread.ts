import { Worker, type WorkerOptions } from 'node:worker_threads'

/** Runs a module of the server apart from all others, so that long work keeps nobody waiting. */
export function startThread(source: URL, workerData: unknown, options: WorkerOptions = {}): Worker {
  const isBuilt = !import.meta.url.endsWith('.ts')
  if (isBuilt)
    return new Worker(new URL(source.href.replace(/ts$/, 'js')), { ...options, workerData })
  // A thread doesn't take over the loader for TypeScript under which the sources run.
  const start = `import('tsx/esm/api').then((tsx) => { tsx.register(); return import('${source}') })`
  return new Worker(start, { ...options, eval: true, execArgv: [], workerData })
}
