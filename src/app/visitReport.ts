import { watch } from 'vue'
import { Telemetry } from '@/services/telemetry'
import { useAuthStore } from '@/stores/auth'

const LOGIN_WAIT_MS = 3_000
const LOGIN_POLL_MS = 100

/** Reports this visit, with the user's id where a login is about to bring one, and later logins. */
export async function startVisitReport(textScaleReady: Promise<unknown>): Promise<void> {
  await loginSettled()
  await textScaleReady
  Telemetry.reportVisit(currentUid())
  watch(currentUid, (uid, before) => {
    if (uid !== null && before === null) Telemetry.reportVisit(uid, 'login')
  })
}

function currentUid(): string | null {
  const { accessToken, user } = useAuthStore()
  return accessToken && user?.id ? String(user.id) : null
}

/** A login is under way: a token without its user, or the return from an outside login page. */
function loginPending(): boolean {
  if (currentUid() !== null) return false
  if (useAuthStore().accessToken) return true
  // The address as it was opened: the code has been taken out of it since.
  const [opened] = performance.getEntriesByType('navigation')
  const address = new URL(opened?.name ?? '', window.location.href)
  return Boolean(address.searchParams.get('code'))
}

async function loginSettled(): Promise<void> {
  const latest = Date.now() + LOGIN_WAIT_MS
  while (loginPending() && Date.now() < latest) {
    await new Promise((resolve) => setTimeout(resolve, LOGIN_POLL_MS))
  }
}
