import type { Ref } from 'vue'
import { useMediaQuery } from './useMediaQuery'

/** Whether the user has asked for a page that moves little. */
export function useReducedMotion(): Readonly<Ref<boolean>> {
  return useMediaQuery('(prefers-reduced-motion: reduce)')
}
