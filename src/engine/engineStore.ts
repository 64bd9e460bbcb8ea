/*
 * Keeps one engine helper in a Pinia store and turns its events into reactive state, toasts and
 * calls to listeners. `initEngine` creates the helper and attaches the handlers; on `uciok` the
 * store settles threads and hash for the build, sends them on if they changed, and then tells the
 * ready listeners. A give-up leaves the helper in place but marks it, and a new start comes from
 * the user, from the network's return or from a timed probe. Since `initEngine` returns a helper
 * that is already there, replacing one goes through `disposeEngine` first.
 */
import { showFailToast, showToast } from 'vant'
import { defineStore } from 'pinia'
import { computed, markRaw, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { errorMessage } from '@/core/errorMessage'
import { ScoreType } from '@/core/evaluation/score'
import { i18n, translate } from '@/locales'
import { Telemetry } from '@/services/telemetry'
import { useNetStore } from '@/stores/net'
import { useSettingsStore } from '@/stores/settings'
import { deviceTier } from './builds/deviceTier'
import { isMultiThreaded } from './builds/engineVariant'
import { showCompatibilityIssue } from './compatibilityGuard'
import { EngineDiagnostics } from './diagnostics/engineDiagnostics'
import { EngineHelper } from './engineHelper'
import type { MemClampFacts } from './host/engineEvents'
import { BROWSER_UNSUPPORTED, FILES_OUT_OF_REACH } from './host/engineSupervisor'
import type { SearchJob } from './host/searchJob'
import type { EngineOptions } from './host/workerSession'
import type { EngineErrorRecord } from './output/engineErrors'
import type { UciInfo } from './output/uciInfo'
import { type OptionValue, type UciOptionDecl, optionCommandText } from './output/uciOptions'
import { positionRejectedText, toUnsupportedProblem } from './output/unsupportedPosition'
import { NATIVE_BUILD } from './store/buildRange'
import { readDownloadProgress } from './store/downloadStatus'
import { ListenerSet } from './store/listenerSet'
import { watchPageLifecycle } from './store/pageLifecycle'
import { useEngineMemory } from './store/useEngineMemory'
import { useEngineOwner } from './store/useEngineOwner'

const READY_TIMEOUT_MS = 20_000
const READY_POLL_MS = 50
const REJECTED_TOAST_MS = 5000
const CLAMP_TOAST_MS = 3000
/** Then the engine's files are asked for again, and later less and less often. */
const FILES_RETRY_MS = 5000
const MAX_FILES_RETRY_MS = 300_000

export type EngineFactory = (options: EngineOptions) => EngineHelper

/** Owns the one engine of the page: starts and replaces it, and passes its words on to all who listen. */
export const useEngineStore = defineStore('engine', () => {
  const settings = useSettingsStore()
  const { engineSettings } = settings
  const net = useNetStore()
  // These two are taken out because the rest of `memory` is returned whole as part of the store.
  const { resetClamped, settleSizes, ...memory } = useEngineMemory()
  const { owner, busy, claim, release } = useEngineOwner()

  // Shallow, so that Vue reacts to the helper being replaced and not to what happens inside it.
  const engine = shallowRef<EngineHelper | null>(null)
  const isEngineReady = ref(false)
  const engineGaveUp = ref(false)
  /** The text that says why. */
  const giveUpText = ref<'gui.engineGaveUp' | 'gui.engineNeedsNetwork'>('gui.engineGaveUp')
  const engineCompatibilityIssue = ref(false)
  /** The user must choose an engine first. In a browser that is never so: it brings its own. */
  const engineUnconfigured = ref(false)
  const suspended = ref(false)
  /** 0 to 1. */
  const downloadProgress = ref(0)
  const declaredOptions = shallowRef<UciOptionDecl[]>([])
  /** What the engine wrote as errors before it gave up. */
  const lastEngineStderr = shallowRef<string[]>([])

  const engineIsNative = computed(() => memory.wasmType.value === NATIVE_BUILD)
  const scoreType = computed(
    () =>
      Object.values(ScoreType).find((type) => type === engineSettings.ScoreType) ?? ScoreType.ELO,
  )
  const settingsInfo = computed(() => ({
    ready: isEngineReady.value,
    concurrency: memory.maxThreads.value,
    hashMax: memory.maxHash.value,
    effectiveThreads: memory.effectiveThreads.value,
    effectiveHash: memory.effectiveHash.value,
    isNative: engineIsNative.value,
    wasmType: memory.wasmType.value,
  }))

  // The listeners belong to the store and not to a helper, so subscriptions outlast a change of
  // engine.
  const infoListeners = new ListenerSet<[kind: 'info', info: UciInfo, job?: SearchJob]>()
  const bestmoveListeners = new ListenerSet<[bestmove: string, ponder: string | null]>()
  const readyListeners = new ListenerSet<[{ first: boolean }]>()

  const diagnostics = new EngineDiagnostics({
    emit: Telemetry.reportDiagnostic,
    base: Telemetry.diagnosticBase,
  })
  Telemetry.setContext({ tier: deviceTier() })
  let createEngine: EngineFactory = (options) => new EngineHelper(options, diagnostics)
  let stopWatchingPage: (() => void) | null = null
  let filesTimer: ReturnType<typeof setTimeout> | undefined
  let filesRetryMs = FILES_RETRY_MS

  // The diagnostics go last, because the helper still holds them while its searches are being
  // cancelled.
  onScopeDispose(() => {
    stopWatchingPage?.()
    disposeEngine()
    diagnostics.dispose()
  })

  /** Returns the running engine, or starts one. null if that fails. A factory is kept for later starts. */
  function initEngine(factory?: EngineFactory | null): EngineHelper | null {
    // With a helper in place the given factory is ignored and not kept either.
    if (engine.value) return engine.value
    createEngine = factory ?? createEngine
    engineUnconfigured.value = false
    try {
      // The settings go in as the live object, so a later restart of the worker reads their
      // current values.
      engine.value = markRaw(createEngine(engineSettings))
    } catch (error) {
      // Only what the creation itself throws arrives here. The launch is not awaited, and its
      // failure is told later by `GiveUpEvent`.
      const reason = errorMessage(error)
      showFailToast(translate('gui.engineInitFailed', { error: reason }))
      return null
    }
    // The launch has already begun, so the handlers must be attached in the same turn, before
    // anything it waits for comes back.
    listenTo(engine.value)
    watchPage()
    return engine.value
  }

  function listenTo(helper: EngineHelper): void {
    helper.LogInfoLines = false
    helper.InfoEvent = (kind, info, job) => infoListeners.tell(kind, info, job)
    helper.BestmoveEvent = (bestmove, ponder) => bestmoveListeners.tell(bestmove, ponder)
    // The copy gives the shallow ref a new array, without which a change in place would go
    // unnoticed.
    helper.OptionEvent = (declared) => (declaredOptions.value = [...declared])
    helper.StatusEvent = noteStatus
    helper.UCIOKEvent = () => noteReady(helper)
    helper.GiveUpEvent = (reason) => noteGiveUp(helper, reason)
    helper.PositionRejectedEvent = showRejection
    helper.MemClampEvent = noteClamp
  }

  function watchPage(): void {
    // The page is watched once for the life of the store, however many engines follow.
    if (stopWatchingPage) return
    stopWatchingPage = watchPageLifecycle(diagnostics.lifecycle)
    diagnostics.start()
  }

  function noteStatus(status: string): void {
    // Once the progress is 1 it stays there, also through restarts. A status without a number
    // leaves the last value as it is.
    if (downloadProgress.value < 1) {
      downloadProgress.value = readDownloadProgress(status) ?? downloadProgress.value
    }
  }

  function noteReady(helper: EngineHelper): void {
    // Read before the flag is set below. A restart inside the same helper keeps the flag, so
    // `first` is true only for a new helper or after a give-up.
    const first = !isEngineReady.value
    // What the previous worker had to do with says nothing about this one.
    resetClamped()
    // Build and limits must be known before `settleSizes`, which chooses the sizes by them.
    memory.wasmType.value = helper.WasmType
    memory.limits.value = helper.Limits
    isEngineReady.value = true
    filesRetryMs = FILES_RETRY_MS
    if (first && !engineIsNative.value && !isMultiThreaded(helper.WasmType)) {
      engineSettings.Threads = 1
    }
    // The worker was introduced with the settings from before this point, so changed sizes have to
    // be sent after it.
    if (settleSizes()) {
      helper.setOption('Threads', engineSettings.Threads)
      helper.setOption('Hash', engineSettings.Hash)
    }
    // Comes after the store's own changes to Threads and Hash, so that they don't call for a new
    // search.
    settings.noteEngineUpdated()
    readyListeners.tell({ first })
  }

  function noteGiveUp(helper: EngineHelper, reason?: string): void {
    // Copied now, because the lines belong to a helper that may soon be replaced.
    lastEngineStderr.value = [...helper.StderrTail]
    engineGaveUp.value = true
    giveUpText.value = reason === FILES_OUT_OF_REACH ? 'gui.engineNeedsNetwork' : 'gui.engineGaveUp'
    isEngineReady.value = false
    if (reason === FILES_OUT_OF_REACH) {
      startOnceInReach()
      return
    }
    // Any reason other than an unsupported browser is passed to the network store, and
    // `engineGaveUp` stays set so that a return of the network can start the engine.
    if (reason !== BROWSER_UNSUPPORTED) {
      net.reportNetworkError()
      return
    }
    // Keeps the watcher below from starting the engine again, as a network that returns does not
    // change what the browser can do.
    engineCompatibilityIssue.value = true
    if (!showCompatibilityIssue(reason)) showFailToast(translate('gui.engineGaveUp'))
  }

  /** The network may be back before anybody has noticed that it was gone. Otherwise its return starts the engine. */
  function startOnceInReach(): void {
    // At most one probe is pending at a time.
    clearTimeout(filesTimer)
    filesTimer = setTimeout(async () => {
      const isInReach = await net.probeNow()
      // Checked after the probe, since the engine may have been started again while it ran; a
      // working one must not be replaced.
      if (isInReach && engineGaveUp.value) switchEngine()
    }, filesRetryMs)
    // Each failure in a row doubles the wait: 5, 10, 20, 40, 80, 160 and then 300 seconds. A ready
    // engine sets it back to 5.
    filesRetryMs = Math.min(2 * filesRetryMs, MAX_FILES_RETRY_MS)
  }

  function showRejection(record: EngineErrorRecord, fen: string): void {
    const context = { t: translate, language: i18n.global.locale.value }
    const message = positionRejectedText(toUnsupportedProblem(record, fen), context)
    showFailToast({ message, duration: REJECTED_TOAST_MS })
  }

  function noteClamp({ option, actual }: MemClampFacts): void {
    // Options are merged, so a clamp of Hash to 32 keeps an earlier one of Threads.
    memory.engineClamped.value = { ...memory.engineClamped.value, [option]: actual }
    const key = option === 'Threads' ? 'gui.memClampThreads' : 'gui.memClampHash'
    showToast({ message: translate(key, { n: actual }), duration: CLAMP_TOAST_MS })
  }

  // Takes the helper out of the state before ending it, so a failing `dispose` cannot stand in the
  // way of the next start. `engineGaveUp` is left alone, as `resume` still asks for it.
  function disposeEngine(): void {
    const old = engine.value
    clearTimeout(filesTimer)
    engine.value = null
    isEngineReady.value = false
    resetClamped()
    try {
      old?.dispose()
    } catch (error) {
      console.warn('[engine] the old engine could not be ended', error)
    }
  }

  /** Starts again after a give-up or with another engine. */
  function configureAndStart(): EngineHelper | null {
    engineUnconfigured.value = false
    engineGaveUp.value = false
    // After a give-up the old helper is still there, and `initEngine` alone would just return it.
    return engine.value ? switchEngine() : initEngine()
  }

  function switchEngine(): EngineHelper | null {
    disposeEngine()
    engineGaveUp.value = false
    declaredOptions.value = []
    lastEngineStderr.value = []
    return suspended.value ? null : initEngine()
  }

  /** Ends the engine for somebody who needs the device to themselves. */
  function suspend(id: string): void {
    // Claimed even when already suspended, so ownership passes to the latest caller.
    claim(id)
    if (suspended.value) return
    suspended.value = true
    disposeEngine()
  }

  function resume(id: string): EngineHelper | null {
    release(id)
    if (!suspended.value) return null
    suspended.value = false
    // An engine that had given up is not tried again merely because the device is free.
    return engineGaveUp.value ? null : initEngine()
  }

  // While suspended this starts nothing but clears the give-up, so that a later `resume` does
  // start an engine.
  watch(
    () => net.online,
    (isOnline) => {
      if (isOnline && engineGaveUp.value && !engineCompatibilityIssue.value) switchEngine()
    },
  )

  function setEngineOptions(): void {
    engine.value?.setOptionList(engineSettings)
  }

  /** Gives the engine all settings again, and stops the search that runs with the old ones. */
  function applySettingsChange(): void {
    resetClamped()
    // The search is stopped before the options go out.
    engine.value?.stop()
    setEngineOptions()
  }

  function setOption(name: string, value: OptionValue): void {
    engine.value?.setOption(name, value)
  }

  /** Sets an option that the settings don't know. */
  function applyEngineOption(name: string, value?: OptionValue): void {
    engine.value?.stop()
    sendCommand(optionCommandText(name, value))
  }

  function sendCommand(command: string): void {
    engine.value?.sendCommand(command)
  }

  function engineReadyNow(): boolean {
    // Asks the helper for its present state, because `isEngineReady` stays true while a worker is
    // restarted.
    return engine.value?.Ready ?? false
  }

  // Looks every 50 ms and reads `engine` anew each time, so it follows a replaced helper. Without
  // an engine or after a give-up it answers false at once; a timeout of 0 still looks once.
  async function waitForEngineReady(timeoutMs = READY_TIMEOUT_MS): Promise<boolean> {
    const deadline = Date.now() + timeoutMs
    while (engine.value && !engineGaveUp.value) {
      if (engineReadyNow()) return true
      if (Date.now() >= deadline) return false
      await new Promise((resolve) => setTimeout(resolve, READY_POLL_MS))
    }
    return false
  }

  /** Whether a screen should offer the option. The browser's builds have them all. */
  function engineOptionShown(_name: string): boolean {
    return true
  }

  // The `add` functions are handed out apart from their sets, so they must work without being
  // called on them.
  return {
    engine,
    isEngineReady,
    engineGaveUp,
    giveUpText,
    engineCompatibilityIssue,
    engineUnconfigured,
    suspended,
    downloadProgress,
    declaredOptions,
    lastEngineStderr,
    engineIsNative,
    scoreType,
    settingsInfo,
    ...memory,
    owner,
    busy,
    claim,
    release,
    onInfo: infoListeners.add,
    onBestmove: bestmoveListeners.add,
    onReady: readyListeners.add,
    initEngine,
    configureAndStart,
    switchEngine,
    suspend,
    resume,
    setEngineOptions,
    applySettingsChange,
    setOption,
    applyEngineOption,
    sendCommand,
    engineReadyNow,
    waitForEngineReady,
    engineOptionShown,
  }
})
