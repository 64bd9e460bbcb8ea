import { computed, type ComputedRef } from 'vue'
import { computeMainLayout, type MainLayout, type MainLayoutInput } from './mainLayout'

export type MainLayoutRefs = { [Key in keyof MainLayout]: ComputedRef<MainLayout[Key]> }

/** The layout as one reactive value for each of its keys. */
export function useMainLayout(getInput: () => MainLayoutInput): MainLayoutRefs {
  const layout = computed(() => computeMainLayout(getInput()))
  return {
    isPlayMode: computed(() => layout.value.isPlayMode),
    isFloatMode: computed(() => layout.value.isFloatMode),
    isDesktopWorkspace: computed(() => layout.value.isDesktopWorkspace),
    stackedAnalysis: computed(() => layout.value.stackedAnalysis),
  }
}
