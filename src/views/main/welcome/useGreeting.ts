import { onScopeDispose, type Ref, watch } from 'vue'
import { useStartupPromptsStore } from '@/stores/startupPrompts'

export interface GreetingOptions {
  /** Its name in the queue of all that greets the user. */
  id: string
  isShown: Ref<boolean>
  /** The user should see it yet. */
  isDue: () => boolean
  /** The screen is as the greeting needs it. Else it closes. */
  hasPlace: () => boolean
}

/** Comes up by itself, once its turn has come. It ends when it is closed, in whatever way. */
export function useGreeting({ id, isShown, isDue, hasPlace }: GreetingOptions): void {
  const prompts = useStartupPromptsStore()
  const isWanted = () => hasPlace() && isDue()

  watch(
    isWanted,
    (wanted) => {
      if (wanted) prompts.offer(id, show)
      else prompts.withdraw(id)
    },
    { immediate: true },
  )
  watch(hasPlace, (has) => {
    if (!has) isShown.value = false
  })
  onScopeDispose(() => {
    prompts.withdraw(id)
    isShown.value = false
  })

  async function show(): Promise<false | void> {
    if (!isWanted()) return false
    isShown.value = true
    await closed(isShown)
  }
}

function closed(isShown: Ref<boolean>): Promise<void> {
  return new Promise((resolve) => {
    const stop = watch(
      isShown,
      (shown) => {
        if (shown) return
        stop()
        resolve()
      },
      { flush: 'sync' },
    )
  })
}
