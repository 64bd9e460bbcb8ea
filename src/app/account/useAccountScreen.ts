import { onMounted, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useEscapeBack, useSystemBack } from '@/services/backNavigation'
import { goLogin } from '@/services/loginPage'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'
import { useAuth } from '@/stores/useAuth'

/** For a screen about the user's own account: shows it as the server knows it, and to nobody else. */
export function useAccountScreen(path: string, leave: () => void): void {
  const router = useRouter()
  const consent = usePrivacyConsentStore()
  const { isLoggedIn, refreshUser } = useAuth()

  useSystemBack(leave)
  useEscapeBack(leave)

  onMounted(async () => {
    const mayStay = isLoggedIn.value
      ? await consent.requestConsent()
      : await goLogin({ redirect: path }, { replace: true })
    if (!mayStay) leave()
    else if (isLoggedIn.value) await refreshUser()
  })

  // Signed out, deleted, or ended by the server: nothing here belongs to anybody any more.
  watch(isLoggedIn, (signedIn) => {
    if (!signedIn) void router.replace('/')
  })
}
