import { shallowReactive, shallowReadonly, toRefs, watchSyncEffect } from 'vue'
import { computeMainLayout } from './mainLayout'
import type { MainLayoutInput } from './screenFrame'

export type MainLayoutRefs = ReturnType<typeof useMainLayout>

/** The layout as one reactive value for each of its keys, so that who reads one hears of no other. */
export function useMainLayout(getInput: () => MainLayoutInput) {
  const layout = shallowReactive(computeMainLayout(getInput()))
  watchSyncEffect(() => Object.assign(layout, computeMainLayout(getInput())))
  return toRefs(shallowReadonly(layout))
}
