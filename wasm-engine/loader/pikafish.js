/**
 * Loads the built-in engine into a worker and carries its text in and out. A classic script: it
 * defines a global factory. In the threaded builds the same script, started under THREAD_NAME, is
 * also what each search thread runs. build.mjs writes BUILD in front of it.
 */
;(function (scope) {
  'use strict'

  const THREAD_NAME = 'engine-thread'
  const POLL_MILLISECONDS = 10
  /** Whoever says stop is waiting for the answer. */
  const STOPPING_POLL_MILLISECONDS = 2
  /** In pages of 64 KiB. The engine asks for more than the first when its options need it. */
  const FIRST_PAGES = 512
  const MOST_PAGES = [32768, 8192, 2048]

  /** These names may never change: a stored older module is first started with them, see below. */
  function importsFor(memory, drain) {
    return {
      env: {
        memory,
        // Workers count from their own start; the origin makes their clocks one.
        now: () => performance.timeOrigin + performance.now(),
        drain,
      },
    }
  }

  // --- A search thread -----------------------------------------------------------------------

  function runThread() {
    let engine = null
    scope.addEventListener('message', ({ data }) => {
      if (data.module) {
        const imports = importsFor(data.memory, () => {})
        engine = new WebAssembly.Instance(data.module, imports).exports
      } else {
        engine.searchThread(data.search)
      }
    })
  }

  // --- The engine ----------------------------------------------------------------------------

  /** A shared memory sets its whole size aside at once, which small devices refuse. */
  function createMemory() {
    let refusal = null
    for (const maximum of MOST_PAGES) {
      try {
        return new WebAssembly.Memory({ initial: FIRST_PAGES, maximum, shared: BUILD.threaded })
      } catch (error) {
        refusal = error
      }
    }
    throw refusal
  }

  function markOf(module) {
    const [section] = WebAssembly.Module.customSections(module, 'mark')
    return section ? new TextDecoder().decode(section) : ''
  }

  async function fetchOwnModule(options) {
    const url = options.locateFile('pikafish.wasm') + '?v=' + BUILD.mark
    const response = await fetch(url, { credentials: 'same-origin' })
    if (!response.ok) throw new Error('Failed to download ' + url + ': HTTP ' + response.status)
    return WebAssembly.compile(await response.arrayBuffer())
  }

  /**
   * A page may hand in a compiled module. Browsers keep the .wasm file for good under its address, so
   * after an update that can be the module of an older release: then ours is fetched by its mark.
   */
  async function instantiate(options, imports) {
    if (options.instantiateWasm) {
      const given = await new Promise((resolve) => {
        options.instantiateWasm(imports, (instance, module) => resolve({ instance, module }))
      })
      if (given.module && markOf(given.module) === BUILD.mark) return given
    }
    const module = await fetchOwnModule(options)
    return { module, instance: await WebAssembly.instantiate(module, imports) }
  }

  function createThreads(options, module, memory) {
    const workers = []
    const address = options.mainScriptUrlOrBlob
    const url = typeof address === 'string' ? address : URL.createObjectURL(address)

    function add() {
      const worker = new Worker(url, { name: THREAD_NAME })
      worker.addEventListener('error', (event) => {
        if (event.preventDefault) event.preventDefault()
        if (options.onAbort) options.onAbort(event)
      })
      worker.postMessage({ module, memory })
      workers.push(worker)
    }

    return {
      /** Answers how many there are afterwards: a platform may refuse some. */
      resize(count) {
        while (workers.length > count) workers.pop().terminate()
        try {
          while (workers.length < count) add()
        } catch (error) {
          if (workers.length === 0) throw error
        }
        return workers.length
      },
      wake(count) {
        for (let i = 0; i < count; i++) workers[i].postMessage({ search: i + 1 })
      },
      end() {
        while (workers.length > 0) workers.pop().terminate()
      },
    }
  }

  /** Cuts text into lines and keeps the unfinished rest for the next time. */
  function createLineReader(receive) {
    let rest = ''
    return (text) => {
      const lines = (rest + text).split('\n')
      rest = lines.pop()
      lines.forEach(receive)
    }
  }

  function firstWord(command) {
    return command.trim().split(/\s/, 1)[0]
  }

  async function createEngine(options) {
    const memory = options.wasmMemory || createMemory()
    const encoder = new TextEncoder()
    const decoder = new TextDecoder()
    let engine = null
    let poll = null
    let searching = false
    let stopping = false
    let ended = false
    /** Commands that have to wait for the end of the search that runs. */
    const waiting = []

    const readOutput = createLineReader((line) => {
      if (line.startsWith('bestmove')) endSearch()
      options.onReceiveStdout(line)
    })
    const readErrors = createLineReader((line) => options.onReceiveStderr(line))

    function textAt(address) {
      const bytes = new Uint8Array(memory.buffer)
      return decoder.decode(bytes.slice(address, bytes.indexOf(0, address)))
    }

    function drain() {
      const output = engine.wasm_io_take(0)
      if (output) readOutput(textAt(output))
      const errors = engine.wasm_io_take(1)
      if (errors) readErrors(textAt(errors))
    }

    function startPoll(milliseconds) {
      clearInterval(poll)
      poll = setInterval(pollOutput, milliseconds)
    }

    function endSearch() {
      searching = false
      stopping = false
      clearInterval(poll)
      poll = null
    }

    function pollOutput() {
      drain()
      runWaiting()
    }

    function runWaiting() {
      while (!searching && waiting.length > 0) execute(waiting.shift())
    }

    function write(command) {
      const bytes = encoder.encode(command)
      const room = engine.wasm_input_size() - 1
      if (bytes.length > room) throw new Error('Command of ' + bytes.length + ' bytes is too long')
      const start = engine.wasm_input()
      const target = new Uint8Array(memory.buffer)
      target.set(bytes, start)
      target[start + bytes.length] = 0
    }

    function execute(command) {
      if (BUILD.threaded && firstWord(command) === 'go') searching = true
      write(command)
      engine.wasm_uci_execute()
      if (BUILD.threaded) {
        updateThreads()
        if (searching && poll === null) startPoll(POLL_MILLISECONDS)
      }
      drain()
    }

    function updateThreads() {
      const wanted = engine.threadCount()
      const actual = threads.resize(wanted)
      if (actual < wanted) engine.lowerThreads(actual)
      threads.wake(Math.min(actual, engine.threadsToWake()))
    }

    function mustWait(word) {
      if (!searching || word === 'stop') return false
      // An answer to "isready" says that all before it is done, but a search needn't end for it.
      return word !== 'isready' || (stopping && waiting.length > 0)
    }

    function sendCommand(command) {
      if (ended) return
      const word = firstWord(command)
      if (word === 'quit') {
        terminate()
        return
      }
      if (word === 'stop' && searching && !stopping) {
        stopping = true
        startPoll(STOPPING_POLL_MILLISECONDS)
      }
      if (mustWait(word)) {
        waiting.push(command)
        return
      }
      execute(command)
      // Its output may have held the end of the search.
      runWaiting()
    }

    function terminate() {
      if (ended) return
      ended = true
      endSearch()
      if (threads) threads.end()
      if (options.onExit) options.onExit(0)
    }

    const { instance, module } = await instantiate(options, importsFor(memory, drain))
    engine = instance.exports
    engine.start()
    const threads = BUILD.threaded ? createThreads(options, module, memory) : null
    if (threads) threads.resize(1)
    return { sendCommand, terminate, wasmMemory: memory }
  }

  if (BUILD.threaded && scope.name === THREAD_NAME) runThread()
  else scope.Pikafish = createEngine
})(self)
