import { watch } from 'vue'
import { isSameNumber, readNumber } from '@/core/numbers'
import { resetInAppBrowserFont } from './inAppBrowserFont'

export const TEXT_SCALE_TIERS = Object.freeze([
  { key: 'standard', value: 1 },
  { key: 'large', value: 1.15 },
  { key: 'xlarge', value: 1.3 },
] as const)
export type TextScaleTier = (typeof TEXT_SCALE_TIERS)[number]['value']

/** "auto" follows the size that the system sets for text. */
export type TextScale = 'auto' | TextScaleTier

/** Where the user's choice is kept. */
interface TextScaleSettings {
  uiSettings: { textScale: unknown }
}

const SCALE_VARIABLE = '--xq-text-scale'
const PROBE_SIZE_PX = 100
const REMEASURE_DELAY_MS = 400

let settings: TextScaleSettings | null = null
/** How much larger than normal the system wants text to be. */
let systemScale = 1
/** How much the browser enlarges text at this moment, by itself. */
let browserScale = 1
/** The in-app browser was told to stop enlarging: what it measures no longer tells the system's wish. */
let browserScaleReset = false

export function normalizeTextScale(value: unknown): TextScale {
  const number = readNumber(value)
  return TEXT_SCALE_TIERS.find((tier) => tier.value === number)?.value ?? 'auto'
}

export function textScaleTierIndex(setting: unknown, systemTier: number): number {
  const value = setting === 'auto' ? systemTier : setting
  return Math.max(
    0,
    TEXT_SCALE_TIERS.findIndex((tier) => isSameNumber(tier.value, value)),
  )
}

/** The tier that "auto" stands for. */
export function autoTextScaleTier(scale = systemScale): TextScaleTier {
  if (scale >= 1.22) return 1.3
  return scale >= 1.08 ? 1.15 : 1
}

export function systemTextScalePercent(): number {
  return Math.round(systemScale * 100)
}

/** The facts that a visit report carries. */
export function textScaleFacts() {
  return {
    textSys: Math.round(systemScale * 100) / 100,
    textSrc: systemScale === 1 ? 'none' : 'measured',
    textTier: normalizeTextScale(settings?.uiSettings.textScale),
  }
}

/**
 * Keeps the text at the size that the user chose, from now on. Browsers that already enlarge text are measured, so
 * that the two don't multiply.
 */
export async function installTextScale(settingsStore: TextScaleSettings): Promise<void> {
  settings = settingsStore
  measure()
  watch(() => settingsStore.uiSettings.textScale, apply)
  resetInAppBrowserFont(() => {
    browserScaleReset = true
    setTimeout(measure, REMEASURE_DELAY_MS)
  })
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') measure()
  })
}

function measure(): void {
  browserScale = measureBrowserScale()
  if (!browserScaleReset) systemScale = browserScale
  apply()
}

function apply(): void {
  const setting = normalizeTextScale(settings?.uiSettings.textScale)
  const tier = setting === 'auto' ? autoTextScaleTier() : setting
  const value = Math.round((tier / browserScale) * 1000) / 1000
  document.documentElement.style.setProperty(SCALE_VARIABLE, String(value))
}

/** The size that the browser gives to a letter of 100 pixels, as a factor. */
function measureBrowserScale(): number {
  const probe = document.createElement('span')
  probe.textContent = 'M'
  probe.style.cssText = `position:absolute;visibility:hidden;white-space:nowrap;font-size:${PROBE_SIZE_PX}px`
  document.body.append(probe)
  const scale = Number.parseFloat(getComputedStyle(probe).fontSize) / PROBE_SIZE_PX
  probe.remove()

  const plausible = scale >= 0.5 && scale <= 4 && Math.abs(scale - 1) > 0.02
  return plausible ? Math.round(scale * 100) / 100 : 1
}
