import { watch } from 'vue'
import { useRoute } from 'vue-router'
import { goLogin } from '@/services/loginPage'
import { platform } from '@/services/platform'
import { useAuth } from '@/stores/useAuth'

/**
 * Loads a list of the user's own, and again for whoever signs in next: what is shown of somebody else
 * must go. Nobody else sees the screen.
 */
export function useSignedInList(load: () => unknown): void {
  const route = useRoute()
  const { isLoggedIn, user } = useAuth()

  watch(
    [isLoggedIn, () => user.value?.id],
    ([signedIn]) => {
      if (signedIn || platform.IS_NATIVE) void load()
      else void goLogin({ redirect: route.fullPath }, { replace: true })
    },
    { immediate: true },
  )
}
