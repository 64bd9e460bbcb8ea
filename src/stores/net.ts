/*
 * Combines three conditions into one online flag: what the browser reports, whether the last known
 * probe reached the server, and whether consent was given. The monitor owns the first two and
 * passes them on through onChange. Failed requests and direct calls can lead to a new probe, but
 * not without consent.
 */
import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { reportConnectionFailuresTo } from '@/services/apiClient'
import { HttpError, sendRequest } from '@/services/httpRequest'
import { createNetworkMonitor } from '@/services/networkMonitor'
import { platform } from '@/services/platform'
import { usePrivacyConsentStore } from './privacyConsent'

const PROBE_TIMEOUT_MS = 3_000

/** Whether the application's own server can be reached. Assumed until a failure says otherwise. */
export const useNetStore = defineStore('net', () => {
  const consent = usePrivacyConsentStore()
  const navigatorOnline = ref(true)
  const probeOk = ref(true)
  const online = computed(() => navigatorOnline.value && probeOk.value && consent.granted)
  let started = false

  const monitor = createNetworkMonitor({
    probe: healthProbe,
    activeProbe: false,
    // Where there is no navigator, or it gives no clear false, the network is taken to be there
    // and the probe decides.
    isNavigatorOnline: () => typeof navigator === 'undefined' || navigator.onLine !== false,
    onChange: (state) => {
      console.info(
        `[net] online=${state.online} navigatorOnline=${state.navigatorOnline} probeOk=${state.probeOk}`,
      )
      navigatorOnline.value = state.navigatorOnline
      probeOk.value = state.probeOk
    },
  })

  function start(): void {
    // A second call would add the window listeners again.
    if (started) return
    started = true
    window.addEventListener('online', () => void monitor.handleOnline())
    window.addEventListener('offline', () => monitor.handleOffline())
    void monitor.start()
  }

  function reportNetworkError(): void {
    if (consent.granted) monitor.reportNetworkError()
  }
  // Registered as soon as the store exists, so failed requests are reported even before start is
  // called.
  reportConnectionFailuresTo(reportNetworkError)

  async function probeNow(): Promise<boolean> {
    // Without consent this answers false and sends nothing.
    return consent.granted && monitor.probeNow()
  }

  return { online, navigatorOnline, probeOk, start, reportNetworkError, probeNow }
})

/** Nobody has to ask again for what found no server. Ends with the component that calls. */
export function whenBackOnline(retry: () => void): void {
  const net = useNetStore()
  watch(
    () => net.online,
    (online) => {
      // The watcher isn't immediate: retry runs on a change from offline to online, not when the
      // store is online already.
      if (online) retry()
    },
  )
}

/** Any reply counts, whatever its status: a server that is busy has been reached. */
async function healthProbe(): Promise<boolean> {
  const url = `${platform.API_BASE}/health`
  try {
    const reply = await sendRequest({
      method: 'GET',
      url,
      timeoutMs: PROBE_TIMEOUT_MS,
      anyStatus: true,
    })
    console.info(`[net] probe ok status=${reply.status}`)
    return true
  } catch (error) {
    const reason = error instanceof HttpError ? `${error.code} ${error.message}` : String(error)
    console.info(`[net] probe fail ${reason} url=${url}`)
    return false
  }
}
