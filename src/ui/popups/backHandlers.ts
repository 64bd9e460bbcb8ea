import { onScopeDispose, shallowReactive, watch } from 'vue'

export type BackHandler = () => void

interface BackEntry {
  run: BackHandler
  /** What it closes: a whole screen, something on it, or something over the control kit's popups. */
  closes: 'screen' | 'layer' | 'topLayer'
}

/** The last one answers. */
export const backHandlers = shallowReactive<BackEntry[]>([])

/** Something lies open on a screen. */
export const isLayerOpen = () => backHandlers.some(({ closes }) => closes !== 'screen')

/** Answers the step that removes the handler. */
export function pushBackHandler(
  run: BackHandler,
  closes: BackEntry['closes'] = 'layer',
): () => void {
  backHandlers.push({ run, closes })
  return () => {
    const index = backHandlers.findLastIndex((entry) => entry.run === run)
    if (index >= 0) backHandlers.splice(index, 1)
  }
}

/** Has the handler answer the system's "back" while something is open. */
export function useBackLayer(isOpen: () => boolean, close: BackHandler): void {
  let remove: (() => void) | undefined
  watch(
    isOpen,
    (open) => {
      remove?.()
      remove = open ? pushBackHandler(close) : undefined
    },
    { immediate: true },
  )
  onScopeDispose(() => remove?.())
}
