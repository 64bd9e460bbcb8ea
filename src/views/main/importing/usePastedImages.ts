/*
 * Deals with pasted pictures in two separate steps. A paste is only classified, debounced and
 * announced as a window event; recognition works off the requests in the store, one at a time,
 * whenever the screen appears or the pending requests change. Both steps rest while the screen is
 * deactivated.
 */
import { nextTick, onActivated, onDeactivated, watch } from 'vue'
import { classifyPasteEvent, needsPasteConfirm } from '@/library/importing/pastedImage'
import { createPasteDebouncer } from '@/library/importing/createPasteDebouncer'
import { translate } from '@/locales'
import { useAuthStore } from '@/stores/auth'
import { RECOGNIZE_IMAGE_EVENT, useRecognizeRequestsStore } from '@/stores/recognizeRequests'
import { confirmed } from '@/ui/popups/confirmed'

export interface PastedImagesOptions {
  hasMoves: () => boolean
  recognizeAndLoad: (image: Blob, prepared: boolean) => Promise<void>
}

/** Recognises the pictures of boards that are pasted into the page, while the board is in front. */
export function usePastedImages({ hasMoves, recognizeAndLoad }: PastedImagesOptions): void {
  const auth = useAuthStore()
  const requests = useRecognizeRequestsStore()
  const debouncer = createPasteDebouncer()
  let isShown = false
  let isDraining = false

  onActivated(() => {
    isShown = true
    document.addEventListener('paste', onPaste)
    requests.unpark(auth.isLoggedIn)
    void drain()
  })
  // Runs when the screen goes for good, too.
  onDeactivated(() => {
    // A request already taken still runs to its end; the next takeNext returns null, so the others
    // stay in the store.
    isShown = false
    document.removeEventListener('paste', onPaste)
    debouncer.dispose()
  })
  watch(() => requests.pending, drain)

  function onPaste(event: ClipboardEvent): void {
    const choice = classifyPasteEvent(event)
    if (choice.action === 'ignore') return
    // Comes after the check for ignored pastes, so those keep the browser's own handling. A
    // picture that the debouncer turns down is still kept from it.
    event.preventDefault()
    if (!debouncer.pasteImage()) return
    const detail = { blob: choice.file, source: 'paste' }
    window.dispatchEvent(new CustomEvent(RECOGNIZE_IMAGE_EVENT, { detail }))
  }

  async function drain(): Promise<void> {
    // Activation and the watcher may both call while a run awaits. The second call can leave, as
    // the loop asks the store again after each request.
    if (isDraining) return
    isDraining = true
    try {
      await nextTick()
      for (let request = takeNext(); request; request = takeNext()) {
        const { blob, source, prepared } = request
        // Moves are checked anew for each request, since the one before may have changed the
        // board.
        const isWanted = !needsPasteConfirm(source, hasMoves()) || (await confirmPastedImage(blob))
        if (isWanted) await recognizeAndLoad(blob, prepared)
      }
    } finally {
      // An error ends the loop, but the next trigger can start another.
      isDraining = false
    }
  }

  const takeNext = () => (isShown ? requests.take() : null)
}

async function confirmPastedImage(image: Blob): Promise<boolean> {
  const picture = URL.createObjectURL(image)
  const isWanted = await confirmed({
    title: translate('gui.recognize.pasteConfirmTitle'),
    message: translate('gui.recognize.pasteConfirmMessage'),
    picture,
    confirmText: translate('gui.recognize.pasteConfirm'),
  })
  // The dialog shows the picture through this URL, so it must last until the answer.
  URL.revokeObjectURL(picture)
  return isWanted
}
