/*
 * Shows one toast when a move of the game first carries a quality mark, and stores that it did so,
 * which keeps it from coming back on later visits.
 */
import { showToast } from 'vant'
import { nextTick, ref, watch } from 'vue'
import type { MoveEntry } from '@/analysis/moveEntry'
import { badgeKindOf, MATE_DELAYED_KIND } from '@/analysis/review/moveQuality'
import { translate } from '@/locales'
import { readStoredText, writeStoredText } from '@/services/keyValueStorage'
import { useSettingsStore } from '@/stores/settings'
import type { GameState } from './game/useGameState'

const HINT_KEY = 'QIVORA_HINT_QUALITY_BADGE'
const HINT_MS = 3000

/** Says once on this device what the marks beside moves are for, when the first one appears. */
export function useBadgeHint({ movePairList }: GameState): void {
  const { uiSettings } = useSettingsStore()
  const isHintDone = ref(readStoredText(HINT_KEY) === '1')

  // Once the hint is done, the condition stops at its first part and no longer looks through the
  // moves.
  watch(
    () => !isHintDone.value && uiSettings.showMoveQuality && movePairList.value.some(hasBadge),
    (isFirstBadge) => {
      if (!isFirstBadge) return
      isHintDone.value = true
      writeStoredText(HINT_KEY, '1')
      const message = translate('gui.moveReview.badgeHint')
      // Waits for the pending DOM update, so the marks are there when the toast speaks of them.
      void nextTick(() => showToast({ message, duration: HINT_MS }))
    },
    { immediate: true },
  )
}

/**
 * A delayed mate alone doesn't bring up the hint.
 */
function hasBadge(move: MoveEntry): boolean {
  const kind = badgeKindOf(move)
  return kind !== null && kind !== MATE_DELAYED_KIND
}
