import { computed, watch } from 'vue'
import { isPreviewableRow } from './pvSnapshot'
import type { PickedLine, ThinkingDetailRow } from './thinkingDetail'

interface PvRowEmit {
  (event: 'pv-open', line: PickedLine): void
  (event: 'pv-hover', line: PickedLine): void
  (event: 'pv-hover-end'): void
}

/**
 * Tells which move of a row is tapped or pointed at. The row's moves carry their index as
 * `data-move`; one listener serves them all, since a long analysis draws thousands.
 */
export function usePvRow(getDetail: () => ThinkingDetailRow | undefined, emit: PvRowEmit) {
  const previewable = computed(() => isPreviewableRow(getDetail()))
  let pointedAt: HTMLElement | null = null
  /** The host was told of a move under the pointer. */
  let isHovering = false

  function pickAt(target: EventTarget | null, row: HTMLElement): PickedLine | null {
    const detail = getDetail()
    if (!isPreviewableRow(detail)) return null
    const index = target instanceof HTMLElement ? Number(target.dataset.move ?? NaN) : NaN
    return { detail, index: index < detail.pvMoves.length ? index : null, anchor: row }
  }

  function openRow(event: MouseEvent, row: Element): void {
    const line = row instanceof HTMLElement ? pickAt(event.target, row) : null
    if (!line) return
    isHovering = false
    emit('pv-open', line)
  }

  function showPointedAt(): void {
    const line = pointedAt && pickAt(pointedAt, pointedAt)
    isHovering = typeof line?.index === 'number'
    if (line && isHovering) emit('pv-hover', line)
    else emit('pv-hover-end')
  }

  /** For moves of the pointer: lines that turn up under one at rest shouldn't open anything. */
  function pointAt({ target }: MouseEvent): void {
    if (target === pointedAt) return
    pointedAt = target instanceof HTMLElement ? target : null
    showPointedAt()
  }

  function pointAway(): void {
    pointedAt = null
    isHovering = false
    emit('pv-hover-end')
  }

  // The newest lines change where they stand, under a pointer that rests.
  watch(getDetail, () => isHovering && showPointedAt(), { flush: 'post' })

  return { previewable, openRow, pointAt, pointAway }
}
