import { onBeforeUnmount, onMounted } from 'vue'
import { Telemetry } from '@/services/telemetry'
import { canvasLossWatchdog } from '../canvasLossWatchdog'

/** Browsers may empty the canvases of a page that isn't looked at, or at any time; `restore` paints them anew. */
export function useCanvasRestore(restore: () => void): void {
  let stopWatching: (() => void) | undefined

  function restoreWhenVisible(): void {
    if (!document.hidden) restore()
  }

  onMounted(() => {
    document.addEventListener('visibilitychange', restoreWhenVisible)
    window.addEventListener('focus', restore)
    stopWatching = canvasLossWatchdog.subscribe(() => {
      Telemetry.report('fatal', 'canvas_lost', 'Canvas content lost')
      restore()
    })
  })
  onBeforeUnmount(() => {
    document.removeEventListener('visibilitychange', restoreWhenVisible)
    window.removeEventListener('focus', restore)
    stopWatching?.()
  })
}
