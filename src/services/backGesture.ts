import { watch } from 'vue'
import { painted } from '@/ui/painted'
import { backHandlers } from '@/ui/popups/backHandlers'
import { visiblePopups, watchPopups } from '@/ui/popups/openPopups'
import { closeTopPopup } from './closeTopPopup'

declare global {
  /** What some browsers ask on "back", and on an Escape key that nobody has answered. */
  interface CloseWatcher extends EventTarget {
    destroy: () => void
  }
  interface Window {
    CloseWatcher?: new () => CloseWatcher
  }
}

/**
 * Has "back" on phones close what lies on top instead of leaving the page. Whole screens are left
 * through the browser's history, as ever.
 */
export function answerBackGesture(): void {
  const Watcher = window.CloseWatcher
  if (!Watcher) return
  let watcher: CloseWatcher | null = null

  /** Each one serves once. */
  const update = () => {
    if (!isAnythingOpen()) {
      watcher?.destroy()
      watcher = null
    } else if (!watcher) {
      watcher = new Watcher()
      watcher.addEventListener('close', answer)
    }
  }

  function answer() {
    watcher = null
    closeTopLayer()
    update()
  }

  watchPopups(update)
  watch(
    () => backHandlers.at(-1),
    () => void painted().then(update),
  )
}

function isAnythingOpen(): boolean {
  const top = backHandlers.at(-1)
  if (top && top.closes !== 'screen') return true
  return visiblePopups().some(({ isClosing }) => !isClosing)
}

function closeTopLayer(): void {
  const top = backHandlers.at(-1)
  if (top?.closes !== 'topLayer' && closeTopPopup()) return
  if (top?.closes !== 'screen') top?.run()
}
