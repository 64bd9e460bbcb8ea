/**
 * Keeps two facts, the browser's flag and the outcome of the last probe, and counts as online only
 * while both are good. Browser events, reported failures, retry timers and, with activeProbe, the
 * start lead to runProbe, which shares a probe in flight; settleProbe then stores the answer,
 * plans or cancels the retry and reports a change. After stop() no timer is set and a late answer
 * is dropped, until start() is called again.
 */
export const PROBE_BACKOFF_MS = [15_000, 30_000, 60_000, 120_000, 300_000] as const
export const OFFLINE_RECHECK_MS = 5_000
export const NETWORK_ERROR_PROBE_DELAY_MS = 5_000
export const RESUME_FRESH_MS = 30_000

export interface NetworkState {
  online: boolean
  navigatorOnline: boolean
  probeOk: boolean
}

type Timer = ReturnType<typeof setTimeout>

export interface NetworkMonitorOptions {
  /** Answers true when the server was reached. */
  probe: () => Promise<boolean>
  /** Probe at the start and on return to the page, too, not only after a failure. */
  activeProbe?: boolean
  isNavigatorOnline?: () => boolean
  onChange?: (state: NetworkState) => void
  now?: () => number
  setTimer?: (callback: () => void, delayMs: number) => Timer
  clearTimer?: (timer: Timer) => void
}

export interface NetworkMonitor extends Readonly<NetworkState> {
  readonly probing: boolean
  start(): Promise<boolean>
  stop(): void
  handleOnline(): Promise<boolean>
  handleOffline(): void
  handleResume(): Promise<boolean>
  /** A request got no reply: look soon, once for all failures of the moment. */
  reportNetworkError(): void
  probeNow(): Promise<boolean>
}

/** Knows whether the server can be reached: the browser's own flag, and probes that space out while they fail. */
export function createNetworkMonitor({
  probe,
  activeProbe = true,
  isNavigatorOnline = () => true,
  onChange = () => {},
  now = Date.now,
  setTimer = (callback, delayMs) => setTimeout(callback, delayMs),
  clearTimer = (timer) => clearTimeout(timer),
}: NetworkMonitorOptions): NetworkMonitor {
  let navigatorOnline = true
  let probeOk = true
  let pendingProbe: Promise<boolean> | null = null
  let lastProbeOkAt = 0
  let retryTimer: Timer | null = null
  let errorTimer: Timer | null = null
  let backoffIndex = 0
  let stopped = false
  let reported = snapshot()

  function snapshot(): NetworkState {
    return { online: navigatorOnline && probeOk, navigatorOnline, probeOk }
  }

  function report(): boolean {
    const state = snapshot()
    // Both parts are compared, so losing the browser's flag while probeOk is already false is
    // still passed on, though online stays false.
    if (state.navigatorOnline !== reported.navigatorOnline || state.probeOk !== reported.probeOk) {
      // Stored before the call, so a listener that sets off another report isn't told the same
      // state twice.
      reported = state
      onChange(state)
    }
    return state.online
  }

  function readNavigatorFlag(): void {
    try {
      // Only an explicit false counts as offline; after undefined or a throw the probes decide.
      navigatorOnline = isNavigatorOnline() !== false
    } catch {
      navigatorOnline = true
    }
  }

  function clearRetry(): void {
    if (retryTimer !== null) clearTimer(retryTimer)
    retryTimer = null
  }

  function scheduleRetry(delayMs: number): void {
    clearRetry()
    if (stopped) return
    retryTimer = setTimer(() => {
      retryTimer = null
      void runProbe()
    }, delayMs)
  }

  function nextBackoff(): number {
    // The fifth failure in a row and those after it wait 300 s: an index of 7, say, is capped to
    // 4.
    const delay = PROBE_BACKOFF_MS[Math.min(backoffIndex, PROBE_BACKOFF_MS.length - 1)]
    backoffIndex += 1
    return delay ?? OFFLINE_RECHECK_MS
  }

  function runProbe(): Promise<boolean> {
    if (stopped) return Promise.resolve(snapshot().online)
    // Whoever asks while a probe runs gets the same promise, so the server sees one request.
    if (pendingProbe) return pendingProbe

    readNavigatorFlag()
    if (!navigatorOnline) {
      // The server isn't asked; the flag is read again in 5 s, and so on until it turns true.
      scheduleRetry(OFFLINE_RECHECK_MS)
      return Promise.resolve(report())
    }
    pendingProbe = settleProbe()
    return pendingProbe
  }

  async function settleProbe(): Promise<boolean> {
    const reached = await reachesServer()
    // Cleared before the check for a stop, or after a restart runProbe would keep returning this
    // finished promise.
    pendingProbe = null
    if (stopped) return snapshot().online

    probeOk = reached
    if (reached) {
      lastProbeOkAt = now()
      backoffIndex = 0
      clearRetry()
    } else {
      scheduleRetry(nextBackoff())
    }
    return report()
  }

  async function reachesServer(): Promise<boolean> {
    // The next turn, so that whoever asked holds the promise before the answer can arrive.
    await Promise.resolve()
    try {
      // Anything but true, a rejection included, counts as not reached.
      return (await probe()) === true
    } catch {
      return false
    }
  }

  return {
    get online() {
      return snapshot().online
    },
    get navigatorOnline() {
      return navigatorOnline
    },
    get probeOk() {
      return probeOk
    },
    get probing() {
      return pendingProbe !== null
    },
    async start() {
      stopped = false
      readNavigatorFlag()
      const online = report()
      return activeProbe ? runProbe() : online
    },
    stop() {
      stopped = true
      clearRetry()
      if (errorTimer !== null) clearTimer(errorTimer)
      errorTimer = null
    },
    handleOnline() {
      navigatorOnline = true
      backoffIndex = 0
      report()
      // If the last probe failed, online stays false until this one succeeds.
      return runProbe()
    },
    handleOffline() {
      navigatorOnline = false
      backoffIndex = 0
      scheduleRetry(OFFLINE_RECHECK_MS)
      report()
    },
    async handleResume() {
      if (!activeProbe) return snapshot().online
      // A success 29 s ago is fresh enough; from 30 s on the server is asked again.
      if (snapshot().online && now() - lastProbeOkAt < RESUME_FRESH_MS) return true
      backoffIndex = 0
      return runProbe()
    },
    reportNetworkError() {
      // The first failure sets the moment and later ones don't push it back: reports at 0 s and 2
      // s lead to one probe at 5 s.
      if (stopped || errorTimer !== null) return
      errorTimer = setTimer(() => {
        errorTimer = null
        void runProbe()
      }, NETWORK_ERROR_PROBE_DELAY_MS)
    },
    probeNow: runProbe,
  }
}
