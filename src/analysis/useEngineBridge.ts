/*
 * Registers the caller's engine callbacks with the shared engine store and hands back the store's
 * state and actions under other names. It keeps no state of its own, so callers of the bridge see
 * the same engine. State goes out as refs and actions as the store's own functions, apart from the
 * start, which also passes the caller's factory.
 */
import { storeToRefs } from 'pinia'
import { getCurrentScope, onScopeDispose } from 'vue'
import { type EngineFactory, useEngineStore } from '@/engine/engineStore'

type EngineStore = ReturnType<typeof useEngineStore>

export interface EngineBridgeOptions {
  onInfo?: Parameters<EngineStore['onInfo']>[0]
  onBestmove?: Parameters<EngineStore['onBestmove']>[0]
  onReady?: Parameters<EngineStore['onReady']>[0]
  /** Builds the engine in place of the built-in one. */
  createEngine?: EngineFactory | null
}

/** The engine under the analysis screen's names. The callbacks are heard as long as their owner lives. */
export function useEngineBridge(options: EngineBridgeOptions = {}) {
  const { onInfo, onBestmove, onReady, createEngine = null } = options
  const store = useEngineStore()
  // Each entry is the function that takes a callback off again, or undefined where the caller gave
  // none; hence the optional call at disposal.
  const removers = [
    onInfo && store.onInfo(onInfo),
    onBestmove && store.onBestmove(onBestmove),
    onReady && store.onReady(onReady),
  ]
  // Outside a Vue scope there is no disposal to hook into, so the callbacks stay registered.
  if (getCurrentScope()) onScopeDispose(() => removers.forEach((remove) => remove?.()))

  // Plain destructuring of the store would copy the values of the moment and lose reactivity.
  const state = storeToRefs(store)
  return {
    engine: state.engine,
    isEngineReady: state.isEngineReady,
    engineGaveUp: state.engineGaveUp,
    engineCompatibilityIssue: state.engineCompatibilityIssue,
    engineUnconfigured: state.engineUnconfigured,
    lastEngineStderr: state.lastEngineStderr,
    engineScoreType: state.scoreType,
    downloadProgress: state.downloadProgress,
    engineClamped: state.engineClamped,
    sentinelHashCeiling: state.sentinelHashCeiling,
    engineWasmType: state.wasmType,
    engineIsNative: state.engineIsNative,
    maxThreads: state.maxThreads,
    analyzeThreadMax: state.analyzeThreadMax,
    maxHash: state.maxHash,
    effectiveThreads: state.effectiveThreads,
    effectiveHash: state.effectiveHash,
    settingsEngineInfo: state.settingsInfo,
    engineOptionSpecs: state.optionSpecs,
    engineOwner: state.owner,
    engineBusy: state.busy,
    startEngine: () => store.initEngine(createEngine),
    checkStartupSentinel: store.checkStartupSentinel,
    clampPersistedHash: store.clampPersistedHash,
    setEngineOptions: store.setEngineOptions,
    applySettingsChange: store.applySettingsChange,
    setEngineOption: store.setOption,
    sendEngineCommand: store.sendCommand,
    waitForEngineReady: store.waitForEngineReady,
    engineReadyNow: store.engineReadyNow,
  }
}
