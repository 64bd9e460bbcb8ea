import { onScopeDispose, ref } from 'vue'

/** So near to an end of the list, a held row scrolls it. */
const EDGE = 48
const FASTEST_SCROLL = 16

/** The list that scrolls, and the height that each of its rows has. */
export interface RowList {
  scroller: HTMLElement
  rowHeight: number
  count: number
}

/** How far the list scrolls in this frame, for a pointer so far below its top. */
export function scrollStep(pointer: number, height: number): number {
  const zone = Math.min(EDGE, height / 4)
  const into = Math.min(0, pointer - zone) + Math.max(0, pointer - height + zone)
  return Math.max(-FASTEST_SCROLL, Math.min(into / 3, FASTEST_SCROLL))
}

/**
 * Drags rows of a list by their handles, with the mouse or a finger. The list hears the pointer, so
 * that a row may leave the page and come back on the way.
 */
export function useRowDrag(findList: () => RowList | null, move: (id: string, to: number) => void) {
  const draggedId = ref<string | null>(null)
  /** Where the dragged row stands, in pixels from the beginning of the list. */
  const top = ref(0)
  let pointer: { id: number; y: number; offset: number } | null = null
  let frame = 0

  onScopeDispose(end)

  function start(event: PointerEvent, id: string): void {
    const list = findList()
    const row = event.currentTarget instanceof Element && event.currentTarget.closest('li')
    if (!list || !row || pointer || (event.pointerType === 'mouse' && event.button !== 0)) return
    event.preventDefault()
    list.scroller.setPointerCapture(event.pointerId)
    const offset = event.clientY - row.getBoundingClientRect().top
    pointer = { id: event.pointerId, y: event.clientY, offset }
    draggedId.value = id
    place(list)
    frame = requestAnimationFrame(scrollAtEdge)
  }

  function follow(event: PointerEvent): void {
    const list = findList()
    if (!list || event.pointerId !== pointer?.id) return
    pointer.y = event.clientY
    place(list)
  }

  function place({ scroller, rowHeight, count }: RowList): void {
    if (!pointer || draggedId.value === null) return
    const above = pointer.y - scroller.getBoundingClientRect().top - pointer.offset
    const inSight = Math.max(0, Math.min(above, scroller.clientHeight - rowHeight))
    top.value = Math.min(scroller.scrollTop + inSight, (count - 1) * rowHeight)
    move(draggedId.value, Math.round(top.value / rowHeight))
  }

  function scrollAtEdge(): void {
    const list = findList()
    if (!list || !pointer) return
    const { scroller } = list
    const step = scrollStep(pointer.y - scroller.getBoundingClientRect().top, scroller.clientHeight)
    if (step !== 0) {
      scroller.scrollTop += step
      place(list)
    }
    frame = requestAnimationFrame(scrollAtEdge)
  }

  function end(event?: PointerEvent): void {
    if (!pointer || (event && event.pointerId !== pointer.id)) return
    const { id } = pointer
    pointer = null
    draggedId.value = null
    cancelAnimationFrame(frame)
    const scroller = findList()?.scroller
    if (scroller?.hasPointerCapture(id)) scroller.releasePointerCapture(id)
  }

  return { draggedId, top, start, follow, end }
}
