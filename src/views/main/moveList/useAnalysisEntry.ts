/*
 * Derives the entry under the move list from the state of the game's analysis: none while it is
 * unavailable, progress while it runs, otherwise a button to start it or to open its results. The
 * getters are read inside the computed value, so it can follow what they read.
 */
import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import type { AnalysisGame } from '../useAnalysisGame'
import type { AnalysisEntry } from './analysisEntry'

/** What stands under the moves of a game: the way to its analysis, how far that has come, or its results. */
export function useAnalysisEntry({ gameAnalysis }: AnalysisGame, isDesktop: () => boolean) {
  const { wholeGame, isAvailable, isRunning, results } = gameAnalysis
  const { t } = useI18n()

  const moveListAnalysisEntry = computed((): AnalysisEntry | null => {
    if (!isAvailable.value) return null
    // Comes before the look at the results, so a new run shows its progress even where earlier
    // results exist.
    if (isRunning()) return runningEntry()
    const isDone = results.value?.hasAnalysisResult() ?? false
    const key = `gui.autoAnalyze.${isDone ? 'resultsButton' : 'button'}`
    // Only the visible text has a short form; the title keeps the long one.
    return {
      state: isDone ? 'done' : 'idle',
      text: t(isDesktop() ? key : `${key}Short`),
      title: t(key),
      percent: 0,
    }
  })

  function runningEntry(): AnalysisEntry {
    const total = wholeGame.autoAnalyzeTotal.value
    const current = wholeGame.autoAnalyzeIndex.value
    // Until a total is known there is no count to show.
    const text =
      total > 0
        ? t('gui.thorough.progressShort', { current, total })
        : t('gui.autoAnalyze.runningButton')
    // Leaves out an empty time estimate together with its separator.
    const title = [text, wholeGame.autoAnalyzeEtaText.value].filter(Boolean).join(' · ')
    return { state: 'running', text, title, percent: wholeGame.autoAnalyzeProgressPercent.value }
  }

  return { moveListAnalysisEntry }
}
