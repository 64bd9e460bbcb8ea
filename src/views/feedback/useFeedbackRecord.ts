import { showToast } from 'vant'
import { computed, ref, watch } from 'vue'
import { translate } from '@/locales'
import { readCurrentGame } from '@/stores/feedbackGame'
import { LARGEST_RECORD_LABEL, buildRecordAttachment } from './recordAttachment'

/** The game on the board, which goes along only when the user says so. */
export function useFeedbackRecord() {
  const game = readCurrentGame()
  const isIncluded = ref(false)
  const attachment = computed(() => (game && isIncluded.value ? buildRecordAttachment(game) : null))
  const record = computed(() => (attachment.value?.ok ? attachment.value : null))

  // Taken back before it was drawn, the tick would stay on the page.
  watch(attachment, untickFailed, { flush: 'post' })

  function untickFailed(): void {
    if (!isIncluded.value || record.value) return
    isIncluded.value = false
    showToast(translate('feedback.recordTooLarge', { max: LARGEST_RECORD_LABEL }))
  }

  return { hasGame: game !== null, isIncluded, record }
}
