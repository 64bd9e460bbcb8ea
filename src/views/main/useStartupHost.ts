import { onScopeDispose, type Ref, watch } from 'vue'
import { useStartupPromptsStore } from '@/stores/startupPrompts'

/** Has everything that greets the user wait until the board is in front and free. */
export function useStartupHost(isFree: Readonly<Ref<boolean>>): void {
  const prompts = useStartupPromptsStore()
  watch(isFree, prompts.setHostReady, { immediate: true })
  onScopeDispose(() => prompts.setHostReady(false))
}
