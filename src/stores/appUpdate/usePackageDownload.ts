/*
 * Fetches an installation package through the platform's installer and keeps its progress in one
 * shared state. Ordinary addresses go straight to the installer. For a page of the sharing service
 * the server is first asked for the package behind it, and the page itself is opened only if the
 * caller allows it. Callers who want the same hash share one promise, and a cancellation reaches
 * both the lookup and the installer.
 */
import { shallowRef } from 'vue'
import { errorMessage } from '@/core/errorMessage'
import { latestOnly } from '@/core/latestOnly'
import { isJsonObject } from '@/core/records/jsonValue'
import { apiClient } from '@/services/apiClient'
import type { UpdateInfo } from '@/services/clientConfig'
import { platform } from '@/services/platform'
import type { PackageRequest } from '@/services/platform/adapter'
import { Telemetry } from '@/services/telemetry'
import { directUpdateLink, isFileHostPageUrl } from '@/services/updates/updateAction'
import { InstallError, installErrorCode } from './installError'

const LINK_TIMEOUT_MS = 20_000

/** The last installation package that was asked for. */
export interface PackageState {
  status: 'idle' | 'downloading' | 'ready' | 'failed'
  /** In lower case; packages are known by it. */
  sha256: string
  /**
   * 0 when the update names no usable build number.
   */
  build: number
  /** The downloaded file. */
  path: string
}

export interface DownloadOptions {
  /** The installer may open the page on which the user starts the download. */
  page?: boolean
  /** The server is asked for the package behind the page first. */
  direct?: boolean
}

interface DownloadedPackage {
  path?: string
}

/**
 * Trimmed and in lower case, so that one hash written in two ways still means one package.
 */
export const packageKey = ({ sha256 = '' }: UpdateInfo) => sha256.trim().toLowerCase()

/** Brings installation packages to the device, each once at a time. */
export function usePackageDownload() {
  // Only a new object is noticed by watchers, so the state is replaced as a whole and never
  // changed in place.
  const apk = shallowRef<PackageState>({ status: 'idle', sha256: '', build: 0, path: '' })
  const running = new Map<string, Promise<DownloadedPackage>>()
  const lookups = latestOnly()

  /** If the package is on its way already, this returns the same download. */
  function downloadApk(
    update: UpdateInfo,
    options: DownloadOptions = {},
  ): Promise<DownloadedPackage> {
    const key = packageKey(update)
    const underWay = running.get(key)
    if (underWay) return underWay
    // The entry goes after success and failure alike; otherwise a failed package could never be
    // requested again.
    const download = keepState(update, fetchPackage(update, options)).finally(() =>
      running.delete(key),
    )
    running.set(key, download)
    return download
  }

  async function keepState(
    update: UpdateInfo,
    download: Promise<DownloadedPackage>,
  ): Promise<DownloadedPackage> {
    const known = { sha256: packageKey(update), build: Number(update.latest_build) || 0, path: '' }
    apk.value = { ...known, status: 'downloading' }
    try {
      const result = await download
      apk.value = { ...known, status: 'ready', path: result.path ?? '' }
      return result
    } catch (error) {
      apk.value = { ...known, status: 'failed' }
      // The state doesn't hold the reason, so callers must get the error itself.
      throw error
    }
  }

  async function fetchPackage(
    update: UpdateInfo,
    { page = false, direct = true }: DownloadOptions,
  ): Promise<DownloadedPackage> {
    const { url = '', sha256 = null, size = 0 } = update
    const request = { url, sha256, size }
    if (!isFileHostPageUrl(url)) return platform.appInstaller.download(request)

    if (direct) {
      const checkCancelled = cancelTicket()
      const found = await fetchDirectly(update, request, checkCancelled)
      // Text is the reason for a failure, an object the finished download.
      if (typeof found !== 'string') return found
      Telemetry.report('app_update', 'direct_link_fallback', found, {
        latestBuild: update.latest_build,
        page,
      })
      // Automatic downloads pass no options, so they end here instead of opening a page unasked.
      if (!page) throw new InstallError('分享页直链不可用，需要用户打开下载页', 'download_page')
      // The user may have canceled while the direct download was failing; without this check the
      // page would still open.
      checkCancelled()
    }
    if (!page) throw new InstallError('分享页需要用户主动打开', 'download_page')
    return platform.appInstaller.download({ ...request, page: true })
  }

  /** The package from behind its page, or the reason why it couldn't be had. */
  async function fetchDirectly(
    update: UpdateInfo,
    request: PackageRequest,
    checkCancelled: () => void,
  ): Promise<DownloadedPackage | string> {
    const { url, reason } = await findDirectLink(update)
    // During the lookup the installer has nothing to stop yet, so only the ticket can tell of a
    // cancellation.
    checkCancelled()
    if (!url) return reason
    try {
      // Only the address is exchanged; hash and size still come from the update.
      return await platform.appInstaller.download({ ...request, url })
    } catch (error) {
      // A cancellation must not count as a failed link, or the page would be tried next.
      if (installErrorCode(error) === 'cancelled') throw error
      return `download:${errorMessage(error)}`
    }
  }

  function cancelTicket(): () => void {
    // Taken before the request is sent, so that a cancellation at any later moment is noticed.
    const isWanted = lookups.ticket()
    return () => {
      if (!isWanted()) throw new InstallError('下载已取消', 'cancelled')
    }
  }

  function cancelApk(): void {
    // The first call ends a pending lookup, the second a download that the installer has begun.
    lookups.cancel()
    platform.appInstaller.cancel().catch((error: unknown) => {
      console.warn('[appUpdate] The download goes on', error)
    })
  }

  return { apk, downloadApk, cancelApk }
}

/**
 * Failures come back as a reason and aren't thrown, which lets fetchPackage go on to the page.
 */
async function findDirectLink(update: UpdateInfo): Promise<{ url: string | null; reason: string }> {
  try {
    const { data: reply } = await apiClient.get('/client/update-link', {
      timeoutMs: LINK_TIMEOUT_MS,
    })
    const data = isJsonObject(reply.data) ? reply.data : {}
    const reason = typeof data.reason === 'string' ? data.reason : 'bad_response'
    // The reason matters only without a link, for instance when the answer names another source
    // than this update's address.
    return { url: reply.code === 0 ? directUpdateLink(data, update) : null, reason }
  } catch {
    return { url: null, reason: 'request_failed' }
  }
}
