import { computed, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useEngineStore } from '@/engine/engineStore'
import { useSettingsStore } from '@/stores/settings'
import { capThreads, threadPresetKey, threadPresetTicks } from '@/stores/settings/threadsAndHash'

/** How much of the device the engine takes, as one slider over the number of its threads. */
export function useSpeedSlider() {
  const { t } = useI18n()
  const engine = useEngineStore()
  const { engineSettings, uiSettings } = useSettingsStore()

  /** The count under the finger. The engine gets it when the finger lets go. */
  const draggedThreads = ref<number | null>(null)

  const maxThreads = computed(() => Math.max(1, engine.settingsInfo.concurrency))
  const threads = computed(
    () => draggedThreads.value ?? capThreads(engineSettings.Threads, maxThreads.value),
  )
  const ticks = computed(() =>
    threadPresetTicks(maxThreads.value).map(({ at, key }) => ({
      at,
      key,
      label: t(`settings.speed.tiers.${key}`),
    })),
  )
  const activeTick = computed(() => {
    const activeKey = threadPresetKey(threads.value, maxThreads.value)
    return ticks.value.find(({ key }) => key === activeKey)
  })
  const speedName = computed(() => activeTick.value?.label ?? '')
  const speedText = computed(() => {
    const followsThreads = draggedThreads.value !== null && uiSettings.hashAuto === true
    const hash = followsThreads ? engine.autoHashFor(threads.value) : engineSettings.Hash
    const detail = t('settings.speed.detail', { threads: threads.value, hash })
    return `${speedName.value} · ${detail}`
  })

  /** For `v-bind` on a `TierSlider`. */
  const speedSlider = computed(() => ({
    min: 1,
    max: maxThreads.value,
    modelValue: threads.value,
    ticks: ticks.value,
    activeTick: activeTick.value?.at,
    ariaLabel: t('settings.speed.title'),
    ariaValueText: speedText.value,
  }))

  /** Answers whether the engine has to be told. */
  function setThreads(count: number): boolean {
    draggedThreads.value = null
    return engine.setThreads(count)
  }

  return {
    speedSlider,
    speedName,
    speedText,
    maxThreads,
    dragThreads: (count: number) => (draggedThreads.value = count),
    setThreads,
  }
}
