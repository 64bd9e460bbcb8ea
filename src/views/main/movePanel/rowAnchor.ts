import { nextTick } from 'vue'
import { findScroller } from './findScroller'

/** A row that should stay under the finger while the list around it changes. */
export interface RowAnchor {
  moveId: string
  scroller: HTMLElement
  top: number
}

export function captureRowAnchor(row: Element, moveId: string): RowAnchor | null {
  const scroller = findScroller(row)
  return scroller && { moveId, scroller, top: row.getBoundingClientRect().top }
}

/** Scrolls the row back to its place as the list takes its new form, which may need two frames. */
export async function keepRowAnchor(
  { moveId, scroller, top }: RowAnchor,
  findRow: (moveId: string) => Element | null,
): Promise<void> {
  await nextTick()
  for (let frames = 0; frames <= 2; frames++) {
    if (frames > 0) await new Promise(requestAnimationFrame)
    const row = findRow(moveId)
    if (!row || !scroller.isConnected) return
    const shift = row.getBoundingClientRect().top - top
    if (Math.abs(shift) >= 1) scroller.scrollTop += shift
  }
}
