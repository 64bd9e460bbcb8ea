/*
 * Hands image operations to a worker that is opened at the first request, and keeps each request
 * in a map until its reply arrives. If no worker can be opened, or it reports an error, the
 * requests still in the map are worked off on the page, one by one. Disposing ends the worker and
 * rejects whatever still waits.
 */
import { latestOnly } from '@/core/latestOnly'
import { replaceSvg } from './rasterizeSvg'
import { runOperation } from './runOperation'
import type { ImageRequest } from './skinImage.worker'
import type {
  OperationArguments,
  OperationName,
  OperationResult,
  SkinImageRunner,
} from './skinImageOperations'

/** A request that waits for its result. */
interface Task {
  workHere: () => Promise<void>
  takeReply: (event: MessageEvent) => void
  fail: (error: Error) => void
}

/** Works on pictures in a worker, and on the page where there is none or it broke. */
export function createSkinImageRunner(): SkinImageRunner {
  const tasks = new Map<number, Task>()
  let lastId = 0
  const runs = latestOnly()
  let worker: Worker | null = null
  let usesWorker = true
  let isWorkingHere = false

  async function run<Name extends OperationName>(
    name: Name,
    ...args: OperationArguments<Name>
  ): Promise<OperationResult<Name>> {
    // Taken before the await, so that a request cancelled while its SVGs are converted doesn't
    // open a new worker.
    const isWanted = runs.ticket()
    await replaceSvg(args)
    if (!isWanted()) throw new Error('disposed')
    return new Promise((resolve, reject) => {
      const id = ++lastId
      worker ??= usesWorker ? openWorker() : null
      worker?.postMessage({ id, op: name, args } satisfies ImageRequest<Name>)
      tasks.set(id, {
        // Both outcomes are passed on to the caller, so a failed task doesn't reject here and the
        // queue goes on.
        workHere: () => runOperation(name, args).then(resolve, reject),
        takeReply: ({ data }) =>
          'error' in data ? reject(new Error(data.error)) : resolve(data.result),
        fail: reject,
      })
      if (!worker) void workHere()
    })
  }

  function openWorker(): Worker | null {
    const opened = startWorker()
    usesWorker = opened !== null
    opened?.addEventListener('message', (event) => {
      tasks.get(event.data.id)?.takeReply(event)
      tasks.delete(event.data.id)
    })
    opened?.addEventListener('error', ({ message }) => {
      // An error from a worker that has already been closed must not end its successor.
      if (opened !== worker) return
      console.warn('[skins] 图片 Worker 出错，改在主线程处理', message)
      closeWorker()
      // Stays false from here on, also after `dispose`: later requests go straight to the page.
      usesWorker = false
      void workHere()
    })
    return opened
  }

  function closeWorker(): void {
    worker?.terminate()
    worker = null
  }

  /** One task after the other, also those that come meanwhile. Between them the page has its turn. */
  async function workHere(): Promise<void> {
    if (isWorkingHere) return
    isWorkingHere = true
    // A Map's iteration also reaches entries added while it runs, so a request that comes
    // meanwhile needs no second loop.
    for (const [id, task] of tasks) {
      await new Promise((resolve) => setTimeout(resolve))
      // `dispose` may have emptied the map during the pause; such a task has been rejected and
      // needs no work.
      if (tasks.has(id)) await task.workHere()
      tasks.delete(id)
    }
    isWorkingHere = false
  }

  return {
    run,
    dispose() {
      runs.cancel()
      closeWorker()
      for (const task of tasks.values()) task.fail(new Error('disposed'))
      tasks.clear()
    },
    get usesWorker() {
      return usesWorker
    },
  }
}

/** Null where a worker can't draw. */
function startWorker(): Worker | null {
  try {
    // The context can be null, and the constructor can be missing and throw; both end in working
    // on the page.
    const canDraw = 'createImageBitmap' in globalThis && new OffscreenCanvas(1, 1).getContext('2d')
    return canDraw ? new Worker(new URL('./skinImage.worker.ts', import.meta.url)) : null
  } catch {
    return null
  }
}
