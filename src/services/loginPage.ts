import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { sendRequest } from './httpRequest'

/** Signing in happens on a page of its own; like the application's, its routes live in the address's hash. */
export const AUTH_PAGE_PATH = '/auth/'

/** What this tab has left for the login page with. */
const PENDING_ACTION_KEY = 'QIVORA_PENDING_ACTION'

/** Where a login at another site leads in the end. That site only knows the way to the start page. */
const ORIGIN_KEY = 'QIVORA_LOGIN_ORIGIN'

type Params = Record<string, unknown>

export interface LoginTarget {
  /** Where the application goes on afterwards. */
  redirect?: string
  /** What the user was about to do there. */
  pendingAction?: string
  query?: Params
}

export function loginQueryString(params: Params): string {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (value !== null && value !== undefined && value !== '') query.append(key, String(value))
  }
  const text = query.toString()
  return text && `?${text}`
}

export function loginPageUrl(path = '/login', query: Params = {}): string {
  return `${AUTH_PAGE_PATH}#${path}${loginQueryString(query)}`
}

export function loginRoute({ redirect = '/', pendingAction, query = {} }: LoginTarget) {
  return {
    path: '/login',
    query: { redirect, ...query, ...(pendingAction ? { pendingAction } : {}) },
  }
}

/** Answers false where the page stays. */
export async function goLogin(target: LoginTarget, { replace = false } = {}): Promise<boolean> {
  // An installed application has no way back from the browser's error page.
  if (!navigator.onLine && !(await canReachLogin())) {
    showFailToast(translate('auth.networkError'))
    return false
  }
  const { path, query } = loginRoute(target)
  const url = loginPageUrl(path, query)
  keepPendingAction(target)
  if (replace) window.location.replace(url)
  else window.location.assign(url)
  return true
}

/** Some browsers take a network that they don't know for none. */
function canReachLogin(): Promise<boolean> {
  const request = { method: 'GET', url: AUTH_PAGE_PATH, timeoutMs: 3000, asText: true } as const
  return sendRequest(request).then(
    () => true,
    () => false,
  )
}

function keepPendingAction({ redirect = '/', pendingAction = '' }: LoginTarget): void {
  try {
    sessionStorage.setItem(PENDING_ACTION_KEY, pendingActionAt(redirect, pendingAction))
  } catch {
    // Then the user presses the button once more.
  }
}

/**
 * Whether the user was about to do this here when the login came in between; true once. Any link can
 * name an action.
 */
export function takePendingAction(path: string, action: string): boolean {
  try {
    const kept = sessionStorage.getItem(PENDING_ACTION_KEY)
    sessionStorage.removeItem(PENDING_ACTION_KEY)
    return kept === pendingActionAt(path, action)
  } catch {
    return false
  }
}

/** Before the tab leaves for another site to sign in there. */
export function keepLoginOrigin({ redirect = '/', pendingAction }: LoginTarget): void {
  const query = new URLSearchParams({ redirect, ...(pendingAction && { pendingAction }) })
  sessionStorage.setItem(ORIGIN_KEY, query.toString())
}

/** Null after a login that didn't leave for another site. */
export function takeLoginOrigin(): LoginTarget | null {
  const kept = sessionStorage.getItem(ORIGIN_KEY)
  sessionStorage.removeItem(ORIGIN_KEY)
  return kept === null ? null : Object.fromEntries(new URLSearchParams(kept))
}

const pendingActionAt = (path: string, action: string) => `${action} ${path.split('?', 1)[0]}`

/** Leaves the login page for the application. The page goes out of the history: "back" must not lead to it. */
export async function returnFromLogin(path = '/', query: Params = {}): Promise<void> {
  // What somebody searched for may hold another question mark.
  const [route = '/'] = path.split('?', 1)
  const merged: Params = Object.fromEntries(new URLSearchParams(path.slice(route.length)))
  for (const [key, value] of Object.entries(query)) {
    if (value !== null && value !== undefined && value !== '') merged[key] = value
  }
  window.location.replace(`/#${route}${loginQueryString(merged)}`)
}
