import { type Ref, nextTick, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { takePendingAction } from '@/services/loginPage'
import { useAuthStore } from '@/stores/auth'

/**
 * Goes on with what the user was about to do when the login came in between. The address brings it
 * back, and forgets it at once: a reload must not do it again. Answers whether that is under way.
 */
export function usePendingAction(
  actions: Readonly<Record<string, () => unknown>>,
  recordLoading: Readonly<Ref<boolean>>,
): Readonly<Ref<boolean>> {
  const auth = useAuthStore()
  const route = useRoute()
  const router = useRouter()

  const isGoingOn = ref(false)

  watch(() => route.query.pendingAction, consumePendingAction, { immediate: true })
  return isGoingOn

  async function consumePendingAction(name: unknown): Promise<void> {
    if (typeof name !== 'string' || !BOARD_ROUTE_NAMES.has(route.name)) return
    isGoingOn.value = true
    await goOnWith(name).finally(() => (isGoingOn.value = false))
  }

  async function goOnWith(name: string): Promise<void> {
    const isOwn = takePendingAction(route.path, name)
    await nextTick()
    const { pendingAction: _done, ...query } = route.query
    await router.replace({ path: route.path, query })
    // It may be about the game that the same address opens.
    if (recordLoading.value) await loadingEnds()
    if (isOwn && auth.isLoggedIn) await new Map(Object.entries(actions)).get(name)?.()
  }

  function loadingEnds(): Promise<unknown> {
    return new Promise((resolve) => watch(recordLoading, resolve, { once: true }))
  }
}
