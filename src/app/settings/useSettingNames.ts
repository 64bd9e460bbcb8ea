/*
 * Puts the stored settings into translated words: single names, and one summary line for each
 * section. The values are computed from the settings and engine stores, so they follow a changed
 * setting or language by themselves. The summaries build on the single names. A part that doesn't
 * apply comes out as false or empty, and `join` drops it, so a line shrinks instead of showing a
 * gap.
 */
import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import { useSpeedSlider } from '@/analysis/thinking/useSpeedSlider'
import { readNumber } from '@/core/numbers'
import { useEngineStore } from '@/engine/engineStore'
import {
  TEXT_SCALE_TIERS,
  autoTextScaleTier,
  normalizeTextScale,
  textScaleTierIndex,
} from '@/services/textScale'
import { useSettingsStore } from '@/stores/settings'
import { animationPresetOf } from '@/stores/settings/displayPresets'
import { LANGUAGE_LIST } from '@/stores/settings/languages'
import { formatSecondsText } from '@/stores/settings/searchLimits'
import { clampSkillLevel, nearestSkillTier } from '@/stores/settings/strength'

/** The settings in words, for the panes and for the overview of them. */
export function useSettingNames() {
  const { t } = useI18n()
  // Taken out once, at setup. The names below keep following the settings only as long as the
  // store changes these objects in place and doesn't put new ones in their stead.
  const { uiSettings, engineSettings, thinkingSettings } = useSettingsStore()
  const engine = useEngineStore()

  // One shown name is enough, and an engine that isn't configured shows none. It is a plain
  // function, so it follows the engine only when called within a computed or a template.
  const isOptionShown = (...names: string[]) =>
    !engine.engineUnconfigured && names.some((name) => engine.engineOptionShown(name))

  const skillLevel = computed(() => clampSkillLevel(engineSettings['Skill Level']))
  const skillName = computed(() =>
    t(`settings.skill.tiers.${nearestSkillTier(skillLevel.value).key}`),
  )

  const { speedName } = useSpeedSlider()
  // Comes to a whole number of at least 1: 2.6 gives 3, 0.4 rounds to 0 and falls back to 1, and
  // -3 is raised to 1. NaN falls back to 1 too.
  const multiPv = computed(() => Math.max(1, Math.round(readNumber(engineSettings.MultiPV)) || 1))

  const textScale = computed(() => normalizeTextScale(uiSettings.textScale))
  const followsSystem = computed(() => textScale.value === 'auto')
  const textScaleTier = computed(() => textScaleTierIndex(textScale.value, autoTextScaleTier()))

  // A time that matches no preset is given in seconds instead of by name.
  const animationName = computed(() => {
    const preset = animationPresetOf(uiSettings.animationTime)
    return preset
      ? t(`settings.animationEnums.${preset.key}`)
      : t('settings.seconds', { n: formatSecondsText(uiSettings.animationTime) })
  })
  // The Map knows only the list's own entries. A plain index with a stored value such as
  // 'constructor' would find something inherited. An unknown language gives an empty name, which
  // the summary leaves out.
  const languageName = computed(
    () => new Map(Object.entries(LANGUAGE_LIST)).get(uiSettings.language ?? '')?.name ?? '',
  )

  /** One line for each section; what the engine doesn't offer is left out. */
  const summaries = computed(() => {
    // The time per move goes first: the depth is named only when `movetime` is 0 or less.
    const { movetime, depth } = thinkingSettings
    const tier = TEXT_SCALE_TIERS[textScaleTier.value]
    return {
      board: join(uiSettings.pieceSkin.text, uiSettings.boardSkin.text),
      play: join(
        isOptionShown('Skill Level') && t('settings.summary.skill', { name: skillName.value }),
        movetime > 0
          ? t('settings.summary.perMove', { n: formatSecondsText(movetime) })
          : t('settings.summary.depth', { n: depth }),
      ),
      analysis: join(
        // How many threads there are is known from the engine on.
        engine.isEngineReady &&
          isOptionShown('Threads', 'Hash') &&
          t('settings.summary.speed', { name: speedName.value }),
        isOptionShown('MultiPV') &&
          t('settings.summary.lines', { n: multiPv.value }, multiPv.value),
      ),
      display: join(
        t('settings.summary.textScale', {
          name: followsSystem.value
            ? t('settings.textScaleAuto')
            : t(`settings.textScaleTiers.${tier.key}`),
        }),
        languageName.value,
      ),
      sound: join(
        t(uiSettings.playSound === false ? 'settings.summary.soundOff' : 'settings.summary.sound'),
        t('settings.summary.animation', { name: animationName.value }),
      ),
      about: t('settings.sectionDesc.aboutWeb'),
    }
  })

  return {
    isOptionShown,
    skillLevel,
    skillName,
    multiPv,
    followsSystem,
    textScaleTier,
    languageName,
    summaries,
  }
}

/**
 * Drops empty strings as well as false: 'a', false, '' and 'b' give 'a · b'.
 */
function join(...parts: (string | false)[]): string {
  return parts.filter(Boolean).join(' · ')
}
