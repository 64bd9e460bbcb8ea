import { onBeforeUnmount, watch } from 'vue'

/** A click follows its press within this time after the finger is lifted. */
const CLICK_DELAY_MS = 400

/**
 * While active, a press on the page closes what lies over it and does nothing else. Dialogs and
 * menus hang beside the application in the document's body; a press there is their own.
 */
export function useOutsidePress(isActive: () => boolean, close: () => void): void {
  watch(isActive, (active) => (active ? bindOutside() : unbindOutside()), { immediate: true })
  onBeforeUnmount(unbindOutside)

  function bindOutside(): void {
    document.addEventListener('pointerdown', onDocPointerDown, true)
  }

  function unbindOutside(): void {
    document.removeEventListener('pointerdown', onDocPointerDown, true)
  }

  function onDocPointerDown(event: PointerEvent): void {
    if (!(event.target instanceof Element) || !event.target.closest('#app')) return
    event.stopPropagation()
    swallowClick()
    close()
  }
}

function swallowClick(): void {
  const listening = new AbortController()
  const { signal } = listening
  const stop = () => listening.abort()
  const swallow = (event: MouseEvent) => {
    event.stopPropagation()
    event.preventDefault()
    stop()
  }
  window.addEventListener('click', swallow, { capture: true, signal })
  const stopSoon = () => setTimeout(stop, CLICK_DELAY_MS)
  window.addEventListener('pointerup', stopSoon, { capture: true, signal })
  window.addEventListener('pointercancel', stop, { capture: true, signal })
}
