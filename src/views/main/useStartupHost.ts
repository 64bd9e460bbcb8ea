import { onScopeDispose, type Ref, ref, watch } from 'vue'
import { useStartupPromptsStore } from '@/stores/startupPrompts'
import { isLayerOpen } from '@/ui/popups/backHandlers'
import { visiblePopups, watchPopups } from '@/ui/popups/openPopups'

/** Has everything that greets the user wait until the board is in front and free. */
export function useStartupHost(isFree: Readonly<Ref<boolean>>): void {
  const prompts = useStartupPromptsStore()
  const isCovered = () => visiblePopups().length > 0
  const hasPopup = ref(isCovered())
  watchPopups(() => (hasPopup.value = isCovered()))
  watch(() => isFree.value && !hasPopup.value && !isLayerOpen(), prompts.setHostReady, {
    immediate: true,
  })
  onScopeDispose(() => prompts.setHostReady(false))
}
