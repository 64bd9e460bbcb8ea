import { shallowRef } from 'vue'

export interface ForcedUpdate {
  status: string
  /** In per cent, once it is known. */
  progress?: number | null
}

/** While a required update installs itself. The first screen asks for it, but needs nothing else of the store. */
export const forcing = shallowRef<ForcedUpdate | null>(null)
