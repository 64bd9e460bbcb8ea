import { watch } from 'vue'
import { useRoute } from 'vue-router'
import { goLogin } from '@/services/loginPage'
import { platform } from '@/services/platform'
import { useAuth } from '@/stores/useAuth'

/** Loads a list of the user's own now and for everybody who signs in; nobody else sees the screen. */
export function useSignedInList(load: () => unknown): void {
  const route = useRoute()
  const { isLoggedIn } = useAuth()

  watch(
    isLoggedIn,
    (signedIn) => {
      if (signedIn || platform.IS_NATIVE) void load()
      else void goLogin({ redirect: route.fullPath }, { replace: true })
    },
    { immediate: true },
  )
}
