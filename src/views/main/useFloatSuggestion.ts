/*
 * Asks whether to switch to the floating mode when the window is small and nothing else is going
 * on. Its triggers, such as a new window size or the screen's activation, restart one shared
 * timer, and the conditions are read only when it runs out. The question is put at most once for
 * each call of the composable.
 */
import { onActivated, onBeforeUnmount, onMounted, watch } from 'vue'
import { translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import { confirmed } from '@/ui/popups/confirmed'
import { createInputFocusGuard } from './createInputFocusGuard'

const PAUSE_MS = 500
const MIN_WIDTH = 320
const MIN_HEIGHT = 480

export interface FloatSuggestionOptions {
  /** Nothing else wants the user's attention. */
  canSuggest: () => boolean
  getWindowSize: () => { width: number; height: number }
  chooseFloatMode: () => void
}

/** Offers the floating mode, once a visit, when the window is too small for everything else. */
export function useFloatSuggestion(options: FloatSuggestionOptions): void {
  const { canSuggest, getWindowSize, chooseFloatMode } = options
  const { uiSettings } = useSettingsStore()
  let timer: ReturnType<typeof setTimeout> | undefined
  let focusGuard: ReturnType<typeof createInputFocusGuard> | undefined
  let isAsked = false

  watch([canSuggest, getWindowSize], scheduleFloatSuggest)
  onMounted(() => {
    focusGuard = createInputFocusGuard(document, scheduleFloatSuggest)
  })
  onActivated(scheduleFloatSuggest)
  onBeforeUnmount(() => {
    clearTimeout(timer)
    focusGuard?.dispose()
  })

  function scheduleFloatSuggest(): void {
    clearTimeout(timer)
    timer = setTimeout(maybeSuggestFloatMode, PAUSE_MS)
  }

  async function maybeSuggestFloatMode(): Promise<void> {
    const { width, height } = getWindowSize()
    const isSmall = width < MIN_WIDTH || height < MIN_HEIGHT
    if (
      isAsked ||
      !isSmall ||
      isPhoneHeldSideways(width, height) ||
      uiSettings.displayMode !== 'analyze'
    )
      return
    // Leaving here doesn't count as asked, so a later trigger can still bring the question.
    if (!canSuggest() || focusGuard?.suppressesSuggestion()) return
    // Set before the await, so that a timer running out while the question is open can't ask
    // again. A refusal counts too.
    isAsked = true
    const question = {
      title: translate('gui.displayMode.title'),
      message: translate('gui.displayMode.smallWindowConfirm'),
    }
    if (await confirmed(question)) chooseFloatMode()
  }
}

/** Its window is low, but as large as it can be. */
function isPhoneHeldSideways(width: number, height: number): boolean {
  // A screen of 800 by 360 held sideways matches, as 360 is below 480. A small window on a screen
  // of 1920 by 1080 doesn't, and may get the question.
  return width > height && Math.min(screen.width, screen.height) < MIN_HEIGHT
}
