import { translate } from '@/locales'
import { type LoginTarget, goLogin } from '@/services/loginPage'
import { confirmed } from '@/ui/popups/confirmed'
import { useAuthStore } from './auth'

export interface RequireLoginOptions extends LoginTarget {
  title?: string
  message?: string
  /** Runs before the page is left; what fails there doesn't keep the user from signing in. */
  beforeNavigate?: () => Promise<void>
}

/** Answers whether somebody is signed in; if not, offers to go and do so. */
export function requireLogin(options: RequireLoginOptions = {}): boolean {
  if (useAuthStore().isLoggedIn) return true
  void offerLogin(options)
  return false
}

async function offerLogin({
  title,
  message,
  beforeNavigate,
  ...target
}: RequireLoginOptions): Promise<void> {
  const isLeaving = await confirmed({
    title: title ?? translate('gui.loginRequired.title'),
    message: message ?? translate('gui.loginRequired.message'),
    confirmText: translate('gui.loginRequired.go'),
  })
  if (!isLeaving) return
  await beforeNavigate?.().catch(() => {})
  await goLogin(target)
}
