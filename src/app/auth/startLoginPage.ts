/*
 * Builds and mounts the login page as a Vue application of its own, with its own router, stores
 * and controls. Texts and locale come first, then Pinia and the settings, then the router and the
 * helpers for taps, focus and toasts. Mounting comes after all of these, so the first screen finds
 * them in place.
 */
import { createPinia } from 'pinia'
import { showFailToast } from 'vant'
import { createApp } from 'vue'
import { RouterView, createRouter, createWebHashHistory } from 'vue-router'
import { addTexts, applyLocale, i18n, translate } from '@/locales'
import type { LanguageTexts } from '@/locales/fetchTexts'
import { answerBackGesture } from '@/services/backGesture'
import { tellRecentExpiry } from '@/services/session'
import { installTextScale } from '@/services/textScale'
import { useSettingsStore } from '@/stores/settings'
import { installControls } from '@/ui/controls'
import { speakToasts } from '@/ui/popups/speakToasts'
import { keepFocusInPopups } from '@/ui/popups/keepFocusInPopups'
import { showPresses } from '@/ui/taps/showPresses'
import { addTapRoot, installTapDirectives } from '@/ui/taps/tap'
import { endStart } from '../endStart'

/** Signing in needs neither board nor engine, so it has a small page of its own. */
export function startLoginPage(first: LanguageTexts): void {
  addTexts(first)
  applyLocale(first.language)
  const app = createApp(RouterView).use(createPinia())
  // The store is used outside a component, so Pinia has to be installed on the app before this
  // line.
  const settings = useSettingsStore()
  settings.load()

  // Hash history keeps the routes behind the "#", so moving between them never requests another
  // page from the server.
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [
      { name: 'login', path: '/login', component: () => import('./LoginView.vue') },
      {
        name: 'setupProfile',
        path: '/setup-profile',
        component: () => import('./SetupProfileView.vue'),
      },
      { path: '/:other(.*)*', redirect: '/login' },
    ],
  })
  router.onError(() => {
    // A screen's import can fail while loading. If one is already showing, a toast is enough;
    // before the first there is nothing to return to, so the start is ended.
    const hasScreen = router.currentRoute.value.matched.length > 0
    if (hasScreen) showFailToast(translate('auth.networkError'))
    else endStart()
  })

  app.use(router)
  installControls(app)
  speakToasts()
  installTapDirectives(app)
  app.use(i18n)
  addTapRoot(document.body)
  keepFocusInPopups()
  showPresses()
  answerBackGesture()
  void installTextScale(settings)
  app.mount('#app')
  tellRecentExpiry()
  // The object may be absent, in which case the call is skipped.
  window.XiangqiCompatibility?.ready()
}
