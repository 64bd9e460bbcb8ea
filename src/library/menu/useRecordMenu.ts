import { ref, shallowRef } from 'vue'
import type { PopoverAnchor } from '@/ui/popups/useAnchoredPopover'

/** A menu that many rows share: what it was opened for, and where. */
export function useRecordMenu<Target>() {
  const show = ref(false)
  const target = shallowRef<Target | null>(null)
  const anchor = shallowRef<PopoverAnchor | null>(null)

  /**
   * Opens at the pointer for its second button, else at the pressed element; a second press there
   * closes. `v-tap` hands that element on, since its events are heard further out.
   */
  function open(next: Target, event: Event, element: unknown = event.currentTarget): void {
    const place = pointOf(event) ?? (element instanceof HTMLElement ? element : null)
    const isSecondPress = show.value && anchor.value === place && target.value === next
    target.value = next
    anchor.value = place
    show.value = !isSecondPress
  }

  function close(): void {
    show.value = false
  }

  return { show, target, anchor, open, close }
}

function pointOf(event: Event): PopoverAnchor | null {
  if (event.type !== 'contextmenu' || !(event instanceof MouseEvent)) return null
  const { clientX: x, clientY: y } = event
  return Number.isFinite(x) ? { x, y } : null
}
