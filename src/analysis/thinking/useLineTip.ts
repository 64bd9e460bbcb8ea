/*
 * Turns a hover over a line's move into a snapshot with that move's index, and clears it when the
 * pointer type, the anchor or the component's state no longer supports it.
 */
import { onBeforeUnmount, onDeactivated, onUpdated, shallowRef, watch } from 'vue'
import { useMediaQuery } from '@/ui/useMediaQuery'
import { pvSnapshotFromDetail, type PvSnapshot } from './pvSnapshot'
import type { PickedLine } from './thinkingDetail'

const HOVER_MEDIA_QUERY = '(hover: hover) and (pointer: fine)'

interface HoverTip {
  snapshot: PvSnapshot
  /** The move that the pointer rests on. */
  index: number
  anchor: HTMLElement
}

/** The little board that shows the move under the pointer. */
export function useLineTip() {
  const canHover = useMediaQuery(HOVER_MEDIA_QUERY)
  const hoverTip = shallowRef<HoverTip | null>(null)

  function onPvHover({ detail, index, anchor }: PickedLine): void {
    const snapshot = canHover.value && index !== null ? pvSnapshotFromDetail(detail) : null
    // Empty moves are left out of the snapshot, so with three left an index of 3 shows nothing.
    const isShown = snapshot && index !== null && index < snapshot.moves.length
    hoverTip.value = isShown ? { snapshot, index, anchor } : null
  }

  function hideHoverTip(): void {
    hoverTip.value = null
  }

  watch(canHover, hideHoverTip)
  onUpdated(() => {
    // A render can remove the hovered element without any pointer event to end the hover.
    if (!hoverTip.value?.anchor.isConnected) hideHoverTip()
  })
  onDeactivated(hideHoverTip)
  onBeforeUnmount(hideHoverTip)

  return { hoverTip, onPvHover, hideHoverTip }
}
