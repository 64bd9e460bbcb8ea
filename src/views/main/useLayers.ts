import { computed, type Ref } from 'vue'
import { useOpenedOnce } from './useOpenedOnce'

/** The popups over a screen. Closed together, none of them is left open behind the next screen. */
export function useLayers() {
  const layers: Ref<boolean>[] = []

  /** Answers whether any of the given ones was ever open, and their component is needed. */
  function add(...shows: readonly Ref<boolean>[]): Readonly<Ref<boolean>> {
    layers.push(...shows)
    return useOpenedOnce(computed(() => shows.some((show) => show.value)))
  }

  return {
    add,
    isAnyOpen: computed(() => layers.some((show) => show.value)),
    closeAll: () => layers.forEach((show) => (show.value = false)),
  }
}
