import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import {
  type ClientConfig,
  type DismissedUpdate,
  type ForcedUpdate,
  type UpdateInfo,
  effectiveClientConfig,
  isClientConfigStale,
  isUpdateRequired,
  resolveClientFeatures,
  shouldOfferOptionalUpdate,
} from '@/services/clientConfig'
import { currentClientIdentity } from '@/services/clientIdentity'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'
import { isNoticeActive, noticeStyle } from '@/services/notices'
import { platform } from '@/services/platform'
import { Telemetry } from '@/services/telemetry'
import { resolveUpdateAction } from '@/services/updates/updateAction'

const LAST_CONFIG_KEY = 'client_config.last'
const DISMISSED_UPDATE_KEY = 'client_config.dismissed'
const DISMISSED_NOTICES_KEY = 'client_config.notices'
const MAX_DISMISSED_NOTICES = 20
/** State of a web bundle that failed to start. */
export const BUNDLE_ROLLED_BACK = 3

/** What the server asks of this client. Until it asks, every feature is on and nothing is offered. */
export const useClientConfigStore = defineStore('clientConfig', () => {
  const fresh = shallowRef<ClientConfig | null>(null)
  const cached = shallowRef<ClientConfig | null>(null)
  const fetchedAt = ref(0)
  const loading = ref(false)
  const appInfo = shallowRef(currentClientIdentity())
  /** While a required update installs itself. The first screen waits for that, and knows no more of updates. */
  const forcing = shallowRef<ForcedUpdate | null>(null)
  const requiredMark = shallowRef<{ update: UpdateInfo | null } | null>(null)
  const dismissedNotices = ref(readDismissedNotices())
  /** Number of the web bundle that takes over at the next start; 0 without one. */
  const pendingBundleSeq = ref(0)
  /** What became of web bundles since the page was loaded, by their number. */
  const bundleStates = new Map<number, typeof BUNDLE_ROLLED_BACK>()
  let watchingRollback = false

  const config = computed(() => effectiveClientConfig(cached.value, fresh.value))
  const features = computed(() => resolveClientFeatures(config.value))
  const updateRequired = computed(
    () => isUpdateRequired(fresh.value) || requiredMark.value !== null,
  )
  const update = computed(() => requiredMark.value?.update ?? config.value?.update ?? null)
  const updateAction = computed(() =>
    resolveUpdateAction(update.value, platform.appInstaller.isAvailable()),
  )
  const installId = computed(() => appInfo.value.installId)
  const notice = computed(() => {
    const current = config.value?.notice
    const active = isNoticeActive(current, dismissedNotices.value, Date.now())
    return active && noticeStyle(current) === 'banner' ? current : null
  })

  /** Answers the configuration in force. */
  async function fetch(_reason = 'startup'): Promise<ClientConfig | null> {
    return config.value
  }

  async function refreshIfStale(reason = 'resume'): Promise<ClientConfig | null> {
    const ttl = fresh.value?.ttl_seconds ?? 0
    return isClientConfigStale(fetchedAt.value, ttl, Date.now()) ? fetch(reason) : config.value
  }

  function shouldPrompt(): boolean {
    return shouldOfferOptionalUpdate(fresh.value, readDismissedUpdate(), Date.now())
  }

  function dismissNotice(id: string): void {
    if (!id || dismissedNotices.value.includes(id)) return
    dismissedNotices.value = [...dismissedNotices.value, id].slice(-MAX_DISMISSED_NOTICES)
    writeStoredJson(DISMISSED_NOTICES_KEY, dismissedNotices.value)
  }

  /** Locks this version of the application until it is updated. */
  function markRequired(required: UpdateInfo | null, reason: string): void {
    if (requiredMark.value) return
    requiredMark.value = { update: required }
    Telemetry.report(
      'app_update',
      'update_required_shown',
      `${reason} build=${appInfo.value.build}`,
      { reason, latestBuild: required?.latest_build },
    )
  }

  /** A web bundle that failed to start has been taken back by the shell: it must not be offered again. */
  async function watchRollback(): Promise<void> {
    if (watchingRollback) return
    watchingRollback = true
    try {
      await platform.otaUpdates.onUpdateFailed(handleRollback)
    } catch (error) {
      watchingRollback = false
      console.warn('[clientConfig] rollbacks are not watched', error)
    }
  }

  function handleRollback({ seq, id }: { seq?: number; id?: string }): void {
    Telemetry.report('app_update', 'ota_rollback', `seq=${seq ?? '?'}`, {
      bundleSeq: seq ?? null,
      bundleId: id ?? null,
    })
    if (seq && seq > 0) bundleStates.set(seq, BUNDLE_ROLLED_BACK)
    if (cached.value) {
      cached.value = { ...cached.value, bundle: null }
      writeStoredJson(LAST_CONFIG_KEY, cached.value)
    }
    if (fresh.value) fresh.value = { ...fresh.value, bundle: null }
  }

  return {
    fresh,
    cached,
    config,
    fetchedAt,
    loading,
    appInfo,
    features,
    forcing,
    updateRequired,
    update,
    updateAction,
    installId,
    notice,
    pendingBundleSeq,
    bundleStates,
    fetch,
    refreshIfStale,
    shouldPrompt,
    dismissOptional,
    dismissNotice,
    markRequired,
    watchRollback,
    notifyReady,
    maybeApplyBundle,
    watchForeground,
  }
})

// What a shell does when the first screen is there, when a new web bundle is offered and when the application comes
// back to the front. A browser gets its files from the offline worker and has nothing to do at these moments.
async function notifyReady(): Promise<void> {}
async function maybeApplyBundle(): Promise<void> {}
function watchForeground(): void {}

function dismissOptional(build: number): void {
  if (build > 0) writeStoredJson(DISMISSED_UPDATE_KEY, { build, at: Date.now() })
}

function readDismissedUpdate(): DismissedUpdate | null {
  const stored = readStoredJson(DISMISSED_UPDATE_KEY)
  if (typeof stored !== 'object' || stored === null || !('build' in stored && 'at' in stored)) {
    return null
  }
  return { build: Number(stored.build), at: Number(stored.at) }
}

function readDismissedNotices(): string[] {
  const stored = readStoredJson(DISMISSED_NOTICES_KEY)
  return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []
}
