/*
 * Keeps the figures and texts that show how a whole-game analysis is coming along. resetProgress
 * opens a run with its total, noteProgress reports the positions done and the one under search,
 * and noteAutoAnalyzeStep feeds durations to the time estimate. Reports land in a plain variable
 * first, and a throttle copies the latest into the refs. Percentage, step, time left and move
 * label are computed from those refs, so they move at the throttle's pace.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { getLocalMoveName } from '@/core/board/moveNames'
import { estimateMinutesLeft, pushDurationSample } from '@/core/evaluation/analysisRun'
import { clamp } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { i18n, translate } from '@/locales'
import { createThrottle } from '../thinking/createThrottle'

/** The screen follows a run a few times a second: drawing every line would take longer than the searches. */
export const RUN_INTERVAL_MS = 300

/** How far the analysis of a game has come, and how long the rest of it may take. */
export function useRunProgress() {
  const autoAnalyzeTotal = ref(0)
  /** Positions that are done. */
  const autoAnalyzeIndex = ref(0)
  /** The position that is being searched. */
  const autoAnalyzeCurrentNode = shallowRef<MoveTreeNode | null>(null)
  /** How long the last positions took, in milliseconds. */
  const autoAnalyzeStepDurations = shallowRef<number[]>([])

  const autoAnalyzeProgressPercent = computed(() => {
    // Without positions this quotient is no usable number, so the next line answers 0 instead.
    // With 3 of 8 done it is 0.375, shown as 38.
    const share = autoAnalyzeIndex.value / autoAnalyzeTotal.value
    return autoAnalyzeTotal.value > 0 ? clamp(Math.round(share * 100), 0, 100) : 0
  })
  const autoAnalyzeCurrentStep = computed(() => {
    const isSearching = autoAnalyzeCurrentNode.value !== null
    // The position under search counts as a step of its own: 4 done and one running gives 5. The
    // cap keeps the step from passing the total.
    return Math.min(autoAnalyzeIndex.value + (isSearching ? 1 : 0), autoAnalyzeTotal.value)
  })
  const autoAnalyzeEtaText = computed(() => {
    const remaining = autoAnalyzeTotal.value - autoAnalyzeIndex.value
    const minutes = estimateMinutesLeft(autoAnalyzeStepDurations.value, remaining)
    return minutes === null ? '' : translate('gui.thorough.eta', { minutes })
  })
  const autoAnalyzeCurrentMoveLabel = computed(() => {
    const node = autoAnalyzeCurrentNode.value
    if (!node) return ''
    return node.parent ? nameMove(node) : translate('gui.autoAnalyze.startPosition')
  })

  // Reports overwrite each other here between two flushes, so the screen skips the intermediate
  // ones. Both values sit in one object so that they are shown together.
  let newest: { done: number; node: MoveTreeNode | null } = { done: 0, node: null }
  const throttle = createThrottle({
    interval: RUN_INTERVAL_MS,
    flush() {
      autoAnalyzeIndex.value = newest.done
      autoAnalyzeCurrentNode.value = newest.node
    },
  })
  onScopeDispose(throttle.cancel)

  function resetProgress(total = 0): void {
    autoAnalyzeTotal.value = total
    autoAnalyzeStepDurations.value = []
    noteProgress(0, null)
    // A new run shows at once, without the previous run's counters standing beside the new total.
    throttle.flushNow()
  }

  function noteProgress(done: number, node: MoveTreeNode | null): void {
    newest = { done, node }
    throttle.schedule()
  }

  function noteAutoAnalyzeStep(milliseconds: number): void {
    autoAnalyzeStepDurations.value = pushDurationSample(
      autoAnalyzeStepDurations.value,
      milliseconds,
    )
  }

  return {
    autoAnalyzeTotal,
    autoAnalyzeIndex,
    autoAnalyzeCurrentNode,
    autoAnalyzeStepDurations,
    autoAnalyzeProgressPercent,
    autoAnalyzeCurrentStep,
    autoAnalyzeEtaText,
    autoAnalyzeCurrentMoveLabel,
    resetProgress,
    noteProgress,
    noteAutoAnalyzeStep,
  }
}

/**
 * A move is named from the position before it, hence the parent's FEN. Reading the locale here
 * makes the label follow a change of language.
 */
function nameMove(node: MoveTreeNode): string {
  return getLocalMoveName(node.parent?.getFen() ?? '', node.move, i18n.global.locale.value)
}
