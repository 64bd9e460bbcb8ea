import { onBeforeUnmount, onMounted } from 'vue'
import type { RouteLocationRaw, Router } from 'vue-router'
import { type BackHandler, pushBackHandler } from '@/ui/popups/backHandlers'
import { closeTopPopup } from './closeTopPopup'

/** Beginnings of the paths that show no board. */
const PAGES_WITHOUT_BOARD = [
  '/records',
  '/study',
  '/profile',
  '/account',
  '/legal',
  '/settings',
  '/feedback',
  '/login',
  '/setup-profile',
  '/collection/',
  '/boardtest',
  '/kestrune',
]

/** The full path of the history entry before this one, when it belongs to the application. */
function previousPath(router: Router): string | null {
  const { back } = router.options.history.state
  return typeof back === 'string' ? back : null
}

const withoutQuery = (path: string) => path.split('?')[0] ?? ''

/** Leaves a secondary screen for the board that the user came from. */
export function goUp(router: Router): void {
  const back = previousPath(router)
  const path = back && withoutQuery(back)
  if (path && !PAGES_WITHOUT_BOARD.some((page) => path.startsWith(page))) {
    router.back()
    return
  }
  void router.push({ path: '/', state: { qvoUp: true } })
}

/** Leaves for the screen before this one, whichever that was; for another where there was none. */
export function goBack(router: Router, otherwise: RouteLocationRaw): void {
  if (previousPath(router) === null) void router.push(otherwise)
  else router.back()
}

/** Whether the history entry before this one is that screen, whatever its query was. */
export function hasComeFrom(router: Router, target: RouteLocationRaw): boolean {
  const back = previousPath(router)
  return back !== null && withoutQuery(back) === router.resolve(target).path
}

/** Leaves for a certain screen; when the user came from there, the history gets shorter instead of longer. */
export function goBackOr(
  router: Router,
  target: RouteLocationRaw,
  { keepQuery = false } = {},
): void {
  if (!hasComeFrom(router, target)) {
    void router.push(target)
    return
  }
  const isSame = previousPath(router) === router.resolve(target).fullPath
  if (!keepQuery && !isSame) replaceAfterReturn(router, target)
  router.back()
}

function replaceAfterReturn(router: Router, target: RouteLocationRaw): void {
  const stop = router.afterEach((_to, _from, failure) => {
    stop()
    if (!failure) void router.replace(target)
  })
}

/** Has the handler answer the system's back button while the calling component is on the page. */
export function useSystemBack(handler: BackHandler): void {
  let remove: (() => void) | undefined
  onMounted(() => {
    remove = pushBackHandler(handler, 'screen')
  })
  onBeforeUnmount(() => remove?.())
}

/**
 * Has Escape close the popup on top while the calling component is on the page, and where there is
 * none leave its screen, or whatever else it goes back from.
 */
export function useEscapeBack(leave: BackHandler = () => {}): void {
  function answer(event: KeyboardEvent): void {
    // While characters are being composed, the key belongs to the input method.
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return
    // The browser would have its turn with the same press.
    event.preventDefault()
    if (!closeTopPopup()) leave()
  }
  onMounted(() => window.addEventListener('keydown', answer))
  onBeforeUnmount(() => window.removeEventListener('keydown', answer))
}
