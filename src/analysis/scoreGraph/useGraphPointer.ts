/*
 * Turns mouse and finger events on the graph into a pointed index and calls to `select`. Mouse
 * events are handled here; touches go through `useGraphTouch`, which finds places with `indexAt`
 * and reports back through `act`. Both write to `pointed`, which remembers who set it, so that the
 * mouse can't disturb a drag.
 */
import { computed, onDeactivated, type Ref, ref, watch } from 'vue'
import { useMediaQuery } from '@/ui/useMediaQuery'
import type { GraphGestureAction } from './graphGesture'
import { graphIndexAt, type PlotRect } from './graphPlot'
import { useGraphTouch } from './useGraphTouch'

const SCRUB_START_BUZZ_MS = 10

export interface GraphPointerOptions {
  box: Readonly<Ref<HTMLElement | null>>
  plot: Readonly<Ref<PlotRect>>
  /** How many points the curve has. */
  getCount: () => number
  select: (index: number) => void
  onScrubStart: () => void
  /** A finger has chosen a move by dragging. */
  onScrubbed: () => void
}

/** Finds the point of the curve that a mouse rests on or a finger drags to, and the chosen one. */
export function useGraphPointer(options: GraphPointerOptions) {
  const { box, plot, getCount, select } = options
  const pointed = ref<{ index: number; by: 'mouse' | 'finger' } | null>(null)
  /** The line may have become shorter under the pointer. */
  const pointedIndex = computed(() =>
    pointed.value && pointed.value.index < getCount() ? pointed.value.index : null,
  )

  function indexAt(clientX: number): number {
    // Events give places in the window, while the plot counts from the left edge of the box.
    const left = box.value?.getBoundingClientRect().left ?? 0
    return graphIndexAt(clientX - left, getCount(), plot.value)
  }

  const touch = useGraphTouch({ indexAt, act })

  function act(action: GraphGestureAction): void {
    if (action.type === 'tap') {
      select(action.index)
    } else if (action.type === 'scrubEnd') {
      pointed.value = null
      // A drag that ends without an index chooses nothing, but the mark is already gone.
      if (action.index === null) return
      options.onScrubbed()
      select(action.index)
    } else {
      if (action.type === 'scrubStart') {
        // Not every browser has `vibrate`, hence the optional call.
        navigator.vibrate?.(SCRUB_START_BUZZ_MS)
        options.onScrubStart()
      }
      pointed.value = { index: action.index, by: 'finger' }
    }
  }

  const canHover = useMediaQuery('(hover: hover) and (pointer: fine)')
  // If the device stops being one that hovers, no leave event needs to follow, so a mark left by
  // the mouse is dropped here. One set by a finger stays.
  watch(canHover, onMouseleave)

  function onMousemove({ clientX, clientY }: MouseEvent): void {
    // Browsers send mouse events after a touch too; these would bring back a mark that the finger
    // has just removed.
    if (!canHover.value || touch.hasJustTouched() || pointed.value?.by === 'finger') return
    const y = clientY - (box.value?.getBoundingClientRect().top ?? 0)
    const index = indexAt(clientX)
    // `graphIndexAt` looks only at the horizontal place, so the height has to be checked apart.
    const isOnPlot = index >= 0 && y >= plot.value.top && y <= plot.value.bottom
    pointed.value = isOnPlot ? { index, by: 'mouse' } : null
  }

  function onMouseleave(): void {
    if (pointed.value?.by === 'mouse') pointed.value = null
  }

  function onClick({ clientX }: MouseEvent): void {
    // A tap has already chosen its move through `act`; the click that follows it must not choose
    // again.
    if (!touch.hasJustTouched()) select(indexAt(clientX))
  }

  // A component that is kept alive is deactivated without being unmounted, so the clean-up in
  // `useGraphTouch` wouldn't run.
  onDeactivated(() => {
    touch.cancel()
    onMouseleave()
  })

  return { pointedIndex, touch, onMousemove, onMouseleave, onClick }
}
