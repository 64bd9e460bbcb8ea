import { computed, ref, shallowRef } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import { autoHashSize, capThreads, threadPresets } from '@/stores/settings/threadsAndHash'
import { type EngineLimits, devLimitOverrides } from '../builds/engineLimits'
import type { MemoryOption } from '../output/memoryClamp'
import { analyzeThreadMaxOf, maxHashOf, maxThreadsOf } from './buildRange'
import { judgeLastStart, reportStartupVerdict } from './startupVerdict'

const MAX_STORED_HASH_MB = 512

/** An option as a screen offers it. */
export interface EngineOptionSpec {
  name: 'Threads' | 'Hash' | 'MultiPV'
  type: 'spin'
  value: number
  min: number
  max: number
  /** What the engine really uses, where that differs. */
  effective?: number | null
}

type ClampedOptions = Record<MemoryOption, number | null>

/** How much of the device the engine takes: the settings, and what the running build allows. */
export function useEngineMemory() {
  const settings = useSettingsStore()
  const { engineSettings, uiSettings } = settings

  /** The build that runs; empty before an engine was ready. */
  const wasmType = ref('')
  const limits = shallowRef<EngineLimits | null>(null)
  /** What the engine had to do with, where it was less than the setting. */
  const engineClamped = ref<ClampedOptions>({ Threads: null, Hash: null })
  /** The largest Hash that this device is known to survive, in megabytes. */
  const sentinelHashCeiling = ref(Infinity)

  const maxThreads = computed(() => maxThreadsOf(wasmType.value, limits.value))
  const maxHash = computed(() => maxHashOf(wasmType.value, limits.value, sentinelHashCeiling.value))
  const analyzeThreadMax = computed(() => analyzeThreadMaxOf(wasmType.value, limits.value))
  const effectiveThreads = computed(() => effectiveOf('Threads'))
  const effectiveHash = computed(() => effectiveOf('Hash'))

  const optionSpecs = computed((): EngineOptionSpec[] => [
    {
      name: 'Threads',
      type: 'spin',
      value: engineSettings.Threads,
      min: 1,
      max: maxThreads.value,
      effective: effectiveThreads.value,
    },
    {
      name: 'Hash',
      type: 'spin',
      value: engineSettings.Hash,
      min: 16,
      max: maxHash.value,
      effective: effectiveHash.value,
    },
    { name: 'MultiPV', type: 'spin', value: engineSettings.MultiPV, min: 1, max: 10 },
  ])

  function effectiveOf(option: MemoryOption): number | null {
    const actual = engineClamped.value[option]
    return actual === engineSettings[option] ? null : actual
  }

  function resetClamped(): void {
    engineClamped.value = { Threads: null, Hash: null }
  }

  function autoHashFor(threads: number): number {
    return autoHashSize(capThreads(threads, maxThreads.value), maxHash.value)
  }

  /** Runs a change and answers whether it changed what the engine is given. */
  function changesSizes(change: () => void): boolean {
    const { Threads, Hash } = engineSettings
    change()
    return engineSettings.Threads !== Threads || engineSettings.Hash !== Hash
  }

  function setThreads(threads: number): boolean {
    return changesSizes(() => {
      engineSettings.Threads = capThreads(threads, maxThreads.value)
      if (uiSettings.hashAuto) engineSettings.Hash = autoHashFor(engineSettings.Threads)
    })
  }

  /** The user chose a Hash: it follows the threads no longer, unless it is what it would be then. */
  function noteManualHash(): boolean {
    const isAuto =
      uiSettings.hashAuto && engineSettings.Hash === autoHashFor(engineSettings.Threads)
    if (isAuto) return false
    uiSettings.hashAuto = false
    return true
  }

  function restoreAutoHash(): boolean {
    uiSettings.hashAuto = true
    return changesSizes(() => {
      engineSettings.Hash = autoHashFor(engineSettings.Threads)
    })
  }

  /** Chooses what was left to the application, now that the build is known. Answers whether sizes changed. */
  function settleSizes(): boolean {
    const wasOpen = uiSettings.threadsInit || typeof uiSettings.hashAuto !== 'boolean'
    const changed = changesSizes(() => {
      if (uiSettings.threadsInit) {
        engineSettings.Threads = threadPresets(maxThreads.value).balanced
        uiSettings.threadsInit = false
      }
      const autoHash = autoHashFor(engineSettings.Threads)
      uiSettings.hashAuto ??= engineSettings.Hash === autoHash
      if (uiSettings.hashAuto) engineSettings.Hash = autoHash
    })
    if (changed || wasOpen) settings.save()
    return changed
  }

  /** Older versions stored more than any browser gives. The caller saves. */
  function clampPersistedHash(): void {
    const max = Math.max(MAX_STORED_HASH_MB, devLimitOverrides().hashMax)
    engineSettings.Hash = Math.min(engineSettings.Hash, max)
  }

  /** Lowers the settings when they took the last page down. Once a page, before the engine starts. */
  function checkStartupSentinel(): void {
    const { Threads: threads, Hash: hash } = engineSettings
    const { verdict, hashCeiling } = judgeLastStart({ hash, threads })
    sentinelHashCeiling.value = hashCeiling
    const changed = changesSizes(() => {
      if (verdict.status === 'kill') {
        engineSettings.Threads = verdict.newThreads
        engineSettings.Hash = verdict.newHash
      }
      engineSettings.Hash = Math.min(engineSettings.Hash, hashCeiling)
    })
    if (changed && verdict.status === 'kill') uiSettings.hashAuto = false
    if (changed) settings.save()
    reportStartupVerdict(verdict, engineSettings.Hash)
  }

  return {
    wasmType,
    limits,
    engineClamped,
    sentinelHashCeiling,
    maxThreads,
    maxHash,
    analyzeThreadMax,
    effectiveThreads,
    effectiveHash,
    optionSpecs,
    resetClamped,
    autoHashFor,
    setThreads,
    noteManualHash,
    restoreAutoHash,
    settleSizes,
    clampPersistedHash,
    checkStartupSentinel,
  }
}
