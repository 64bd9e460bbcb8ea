/*
 * Sets up texts, stores, router and plugins, mounts the application, and then starts what can
 * follow the first screen. The stores share the one Pinia instance that is made active near the
 * beginning. Slow steps are started and left to run, so none of them holds up the mount. The net
 * store's start and the visit report are handed to the consent store, which runs them once consent
 * is granted.
 */
import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { createWebHashHistory } from 'vue-router'
import { screenAddress } from '@/core/screenAddress'
import { deviceTier } from '@/engine/builds/deviceTier'
import { addTexts, applyLocale, i18n } from '@/locales'
import type { LanguageTexts } from '@/locales/fetchTexts'
import { answerBackGesture } from '@/services/backGesture'
import { clientSummary, loadClientIdentity } from '@/services/clientIdentity'
import { Telemetry } from '@/services/telemetry'
import { installTextScale } from '@/services/textScale'
import { useAuthStore } from '@/stores/auth'
import { useNetStore } from '@/stores/net'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'
import { usePwaInstallStore } from '@/stores/pwaInstall'
import { useSettingsStore } from '@/stores/settings'
import { useTapDiagnosticsStore } from '@/stores/tapDiagnostics'
import { useAuth } from '@/stores/useAuth'
import { installControls } from '@/ui/controls'
import { speakToasts } from '@/ui/popups/speakToasts'
import { keepFocusInPopups } from '@/ui/popups/keepFocusInPopups'
import { addTapRoot, installTapDirectives } from '@/ui/taps/tap'
import { showPresses } from '@/ui/taps/showPresses'
import { installTapProbe, tapProbeRequested } from '@/ui/taps/tapProbe'
import App from './App.vue'
import { followScreens } from './chunkLoadFailure'
import { createAppRouter } from './createAppRouter'
import { installComponentFailureReporting, installFailureReporting } from './failureReporting'
import { focusNewScreens } from './focusNewScreens'
import { initStores } from './initStores'
import { loadLaterParts } from './laterParts'
import { mountApp } from './mountApp'
import { installFileUpdates } from './refreshOffer'
import { sendLateAnswers } from './sendLateAnswers'
import { startVisitReport } from './visitReport'
import { finishWechatLogin } from './wechatReturn'

/**
 * Brings the page to life, once, without waiting for anything. The order matters: the guards of the
 * router read stores, and the first screen comes up in the user's language and text size.
 */
export function startApplication(first: LanguageTexts): void {
  addTexts(first)
  applyLocale(first.language)
  const pinia = createPinia()
  // Stores are used below before the application has Pinia, and outside any component. There they
  // find their instance only through this call.
  setActivePinia(pinia)
  // Has to come before the hash history is created, since that reads the address at once and takes
  // the path as its base.
  moveScreenBehindHash()
  const appRouter = createAppRouter(createWebHashHistory())
  followScreens(appRouter)
  void finishWechatLogin(appRouter)
  refreshIncompleteUser()
  installFileUpdates()
  installFailureReporting()

  const consent = usePrivacyConsentStore()
  const app = createApp(App).use(pinia)
  useTapDiagnosticsStore().start()
  installComponentFailureReporting(app)
  app.use(appRouter)
  installControls(app)
  speakToasts()
  installTapDirectives(app)
  app.use(i18n)

  initStores()
  // It hears the browser's offer, which comes once.
  usePwaInstallStore()
  // With the failure caught here the promise can't reject, so the visit report at the end can take
  // it as it is.
  const textScaleReady = installTextScale(useSettingsStore()).catch(() => {})
  addTapRoot(document.body)
  keepFocusInPopups()
  showPresses()
  focusNewScreens(appRouter)
  answerBackGesture()
  mountApp(app, appRouter)
  // What sends them is among the parts.
  void loadLaterParts(appRouter).then(sendLateAnswers)

  consent.whenGranted(() => useNetStore().start())
  void describeClient()
  // Left out where the diagnostics are already enabled, even if the probe was requested.
  if (!useTapDiagnosticsStore().enabled && tapProbeRequested()) installTapProbe()
  consent.whenGranted(() => void startVisitReport(textScaleReady))
}

/** Without a network the offline worker answers every address with this page. */
function moveScreenBehindHash(): void {
  // Replacing the entry neither reloads the page nor adds a step to the way back. Without an
  // address to move, everything stays as it is.
  const address = screenAddress(window.location)
  if (address) window.history.replaceState(null, '', address)
}

/** Older sessions kept a token without a whole user. */
function refreshIncompleteUser(): void {
  const auth = useAuthStore()
  // The id matters beyond the profile: `sendLateAnswers` goes by it and sends nothing while it is
  // absent.
  if (auth.isLoggedIn && !auth.user?.id) void useAuth().refreshUser()
}

/**
 * The tier is at hand immediately, so it is set before the wait. Should loading the identity fail,
 * the second call is never reached and the tier remains.
 */
async function describeClient(): Promise<void> {
  Telemetry.setContext({ tier: deviceTier() })
  await loadClientIdentity()
  Telemetry.setContext(clientSummary())
}
