/*
 * Downloads a new package in the background when server, user and connection allow it. A check
 * runs after each configuration the client receives once start() was called, and whenever the user
 * sets a preference other than "off". It reads the state shared with usePackageDownload to leave
 * out a package that is on its way or ready, and counts failures so that a broken one isn't tried
 * for ever. Results go to telemetry; errors end here.
 */
import { computed, ref, watch } from 'vue'
import { errorMessage } from '@/core/errorMessage'
import type { UpdateInfo } from '@/services/clientConfig'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'
import { platform } from '@/services/platform'
import { Telemetry } from '@/services/telemetry'
import {
  type AutoDownloadPref,
  autoDownloadMode,
  normalizeAutoDownloadPref,
  shouldAutoDownloadNow,
  takesPackages,
} from '@/services/updates/autoDownload'
import { useClientConfigStore } from '../clientConfig'
import { installErrorCode } from './installError'
import { packageKey, type usePackageDownload } from './usePackageDownload'

const PREF_KEY = 'app_update.auto_download'
const MOST_ATTEMPTS = 2

type PackageDownload = ReturnType<typeof usePackageDownload>

/** Has a new package ready before the user asks for it, where that costs nothing. */
export function useAutoDownload({ apk, downloadApk }: PackageDownload) {
  const clientConfig = useClientConfigStore()
  const autoDownloadPref = ref(normalizeAutoDownloadPref(readStoredJson(PREF_KEY)))
  const autoDownloadSupported = computed(
    () => platform.appInstaller.isAvailable() && takesPackages(clientConfig.appInfo),
  )
  /** How often each package failed since the page was loaded. */
  const failures = new Map<string, number>()

  /** From now on, whatever the server tells of new versions counts. */
  function start(): void {
    // The time of the fetch is watched, not the update, so an unchanged offer is checked again
    // too. The immediate run covers a configuration that came before start().
    watch(() => clientConfig.fetchedAt, checkAutoDownload, { immediate: true })
  }

  function setAutoDownloadPref(value: AutoDownloadPref): void {
    autoDownloadPref.value = normalizeAutoDownloadPref(value)
    writeStoredJson(PREF_KEY, autoDownloadPref.value)
    // Choosing "off" only prevents later downloads; one that is already running goes on.
    if (autoDownloadPref.value !== 'off') void checkAutoDownload()
  }

  async function checkAutoDownload(): Promise<void> {
    // This wait has to come first. From here to the start of the download nothing else is awaited,
    // and downloadApk sets "downloading" at once, so two overlapping checks can't both find the
    // package wanted.
    const metered = await isMetered()
    const update = clientConfig.fresh?.update
    const mode = autoDownloadMode({
      update,
      identity: clientConfig.appInfo,
      apkAvailable: platform.appInstaller.isAvailable(),
      userPref: autoDownloadPref.value,
    })
    if (!update || !shouldAutoDownloadNow(mode, metered) || !isWanted(packageKey(update))) return
    await download(update)
  }

  function isWanted(key: string): boolean {
    const { sha256, status } = apk.value
    const isHere = sha256 === key && (status === 'downloading' || status === 'ready')
    // With 0 or 1 failures the package is tried again, with 2 no more until the page is reloaded.
    return !isHere && (failures.get(key) ?? 0) < MOST_ATTEMPTS
  }

  async function download(update: UpdateInfo): Promise<void> {
    const { latest_build: latestBuild } = update
    try {
      await downloadApk(update)
      const context = { latestBuild, auto: true }
      Telemetry.report('app_update', 'update_download_ok', `auto build=${latestBuild}`, context)
    } catch (error) {
      const key = packageKey(update)
      // Whatever rejects the download counts, a cancellation too.
      failures.set(key, (failures.get(key) ?? 0) + 1)
      const context = { latestBuild, auto: true, code: installErrorCode(error) }
      Telemetry.report(
        'app_update',
        'update_download_fail',
        `auto: ${errorMessage(error)}`,
        context,
      )
    }
  }

  return { autoDownloadPref, autoDownloadSupported, start, setAutoDownloadPref }
}

/** null where the installer doesn't know. */
async function isMetered(): Promise<boolean | null> {
  try {
    // An installer without this method gives undefined, which becomes null: "wifi" mode then
    // waits, while "any" downloads all the same.
    return (await platform.appInstaller.isMetered?.()) ?? null
  } catch {
    return null
  }
}
