/** Runs the built engine in Node, through the same loader that browsers use. */
import { readFile } from 'node:fs/promises'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Worker as NodeWorker, isMainThread, parentPort, workerData } from 'node:worker_threads'

export const BUILDS = fileURLToPath(new URL('../public/engine/main_20260908/', import.meta.url))

async function readModule(address) {
  return new Response(await readFile(address.split('?')[0]))
}

/** The loader is a classic worker script: it sees its scope, `Worker` and `fetch` as globals. */
function runLoader(script, scope, WorkerClass) {
  const run = new Function('self', 'Worker', 'fetch', readFileSync(script, 'utf8'))
  run(scope, WorkerClass, readModule)
}

/** A browser's Worker on top of Node's, as far as the loader uses it. */
class BrowserWorker {
  constructor(script, { name }) {
    this.worker = new NodeWorker(fileURLToPath(import.meta.url), { workerData: { script, name } })
    this.worker.unref()
  }

  addEventListener(type, listener) {
    this.worker.on(type, listener)
  }

  postMessage(message) {
    this.worker.postMessage(message)
  }

  terminate() {
    void this.worker.terminate()
  }
}

function addEventListener(type, listener) {
  parentPort.on(type, (data) => listener({ data }))
}

function runThread({ script, name }) {
  runLoader(script, { name, addEventListener }, BrowserWorker)
}

if (!isMainThread && workerData?.name === 'engine-thread') runThread(workerData)

/**
 * Starts an engine build from its folder. `lines` collects its output; `search` runs one "go" and
 * answers the lines up to "bestmove".
 */
export async function openEngine(folder, options = {}) {
  const scope = { name: '' }
  const script = join(folder, 'pikafish.js')
  const watchers = new Set()
  runLoader(script, scope, BrowserWorker)
  const engine = await scope.Pikafish({
    locateFile: (file) => join(folder, file),
    mainScriptUrlOrBlob: script,
    onReceiveStdout: (line) => watchers.forEach((watch) => watch(line)),
    onReceiveStderr: (line) => console.error(line),
    onAbort: (error) => {
      throw error
    },
    ...options,
  })

  /** Sends commands and answers all lines up to the first that begins with `ending`. */
  function ask(commands, ending) {
    return new Promise((resolve) => {
      const lines = []
      const watch = (line) => {
        lines.push(line)
        if (!line.startsWith(ending)) return
        watchers.delete(watch)
        resolve(lines)
      }
      watchers.add(watch)
      for (const command of commands) engine.sendCommand(command)
    })
  }

  return {
    engine,
    ask,
    search: (position, go) => ask([`position ${position}`, go], 'bestmove'),
    watch(listener) {
      watchers.add(listener)
      return () => watchers.delete(listener)
    },
  }
}
