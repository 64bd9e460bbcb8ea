/*
 * Decides whether an update goes through the platform's installer or to a link, and carries it
 * out. On the way through the installer, `status` goes from downloading to installing and back to
 * idle, or ends in error. A cancel can come during any download, so each run carries its own
 * `isWanted` and asks it before going on. Failures of download and installation come back as an
 * `Outcome` and aren't thrown.
 */
import { computed, onScopeDispose, ref } from 'vue'
import { errorMessage } from '@/core/errorMessage'
import { latestOnly } from '@/core/latestOnly'
import { translate } from '@/locales'
import type { UpdateInfo } from '@/services/clientConfig'
import { platform } from '@/services/platform'
import { Telemetry } from '@/services/telemetry'
import {
  isFileHostPageUrl,
  isInstallable,
  resolveUpdateAction,
  updateLinkUrl,
} from '@/services/updates/updateAction'
import { useAppUpdateStore } from '@/stores/appUpdate'
import { installErrorCode } from '@/stores/appUpdate/installError'

/**
 * 'installing' means that the platform's install call ended without an error; `status` is idle
 * again by then.
 */
type Outcome = 'noop' | 'opened' | 'installing' | 'failed'

/** For these the user can still fetch the package by hand. */
const LEFT_TO_USER = ['unavailable', 'download_page']

/** Brings an update to the user: installs it, or opens where it is to be had. */
export function useUpdateRunner() {
  const updates = useAppUpdateStore()
  const status = ref<'idle' | 'downloading' | 'installing' | 'error'>('idle')
  /** In per cent. */
  const progress = ref(0)
  const errorCode = ref('')
  const isBusy = computed(() => status.value === 'downloading' || status.value === 'installing')
  const errorText = computed(() => {
    if (status.value !== 'error') return ''
    const isForbidden = errorCode.value === 'permission'
    return translate(`gui.appUpdate.${isForbidden ? 'permissionHint' : 'downloadFailed'}`)
  })
  // Stops the progress of the running download. It does nothing before the first one, so `cancel`
  // and the end of the scope may call it at any time.
  let unsubscribe = () => {}
  const runs = latestOnly()

  onScopeDispose(() => unsubscribe())

  async function start(update: UpdateInfo | null): Promise<Outcome> {
    const action = resolveUpdateAction(update, platform.appInstaller.isAvailable())
    if (!update || action === 'none') return 'noop'
    report('update_prompt', action, update, { mode: update.mode })
    // A package without a checksum, or one that comes over plain http, is also left to the
    // browser.
    if (action !== 'inapp' || !isInstallable(update)) return openLink(update)

    const isWanted = runs.begin()
    status.value = 'downloading'
    progress.value = 0
    errorCode.value = ''
    try {
      const path = await download(update, isWanted)
      // Canceled in the last moment.
      return isWanted() ? await install(path) : 'noop'
    } catch (error) {
      return isWanted() ? failDownload(update, error) : 'noop'
    }
  }

  async function download(update: UpdateInfo, isWanted: () => boolean): Promise<string> {
    // The installer is asked about pages only if the address is one.
    const page = isFileHostPageUrl(update.url ?? '') && (await canOpenPages())
    const stopListening = await platform.appInstaller.onProgress(({ received, total }) => {
      // 50 of 200 bytes give 25. An unknown total of 0 stays at 0, and more bytes than announced
      // stop at 100.
      progress.value = total > 0 ? Math.min(100, Math.round((received * 100) / total)) : 0
    })
    try {
      // Canceled before the installer had anything to cancel.
      if (!isWanted()) return ''
      unsubscribe = stopListening
      const { path = '' } = await downloadPackage(update, page)
      report('update_download_ok', `build=${update.latest_build}`, update)
      return path
    } finally {
      // Runs after success, failure and cancel alike, so a late message can't move the progress of
      // the next run. After a cancel this is the second call.
      stopListening()
    }
  }

  async function downloadPackage(update: UpdateInfo, page: boolean) {
    try {
      return await updates.downloadApk(update, { page })
    } catch (error) {
      // Only a page that didn't work out gets a second try, with `direct` off. If that fails with
      // the same code, `failDownload` opens the link.
      if (!page || installErrorCode(error) !== 'download_page') throw error
      return updates.downloadApk(update, { page, direct: false })
    }
  }

  function failDownload(update: UpdateInfo, error: unknown): Outcome {
    const code = installErrorCode(error)
    // The user's own cancel isn't reported as a failure and leaves no error behind.
    if (code === 'cancelled') {
      resetError()
      return 'noop'
    }
    report('update_download_fail', errorMessage(error), update, { code })
    if (LEFT_TO_USER.includes(code)) {
      resetError()
      return openLink(update)
    }
    return fail(code)
  }

  // Catches its own failures, so they never reach `failDownload`: an installation that goes wrong
  // ends in 'failed' and opens no link.
  async function install(path: string): Promise<Outcome> {
    status.value = 'installing'
    try {
      await platform.appInstaller.install({ path })
      status.value = 'idle'
      return 'installing'
    } catch (error) {
      return fail(installErrorCode(error))
    }
  }

  function fail(code: string): Outcome {
    status.value = 'error'
    errorCode.value = code
    return 'failed'
  }

  function resetError(): void {
    status.value = 'idle'
    errorCode.value = ''
    progress.value = 0
  }

  function cancel(): void {
    // Comes first: whatever `cancelApk` makes the download do, `start` then finds the run unwanted
    // and answers 'noop' without a report.
    runs.cancel()
    unsubscribe()
    updates.cancelApk()
    resetError()
  }

  return { status, progress, errorCode, isBusy, errorText, start, resetError, cancel }
}

function openLink(update: UpdateInfo): Outcome {
  // Nobody waits for the link, so the answer is 'opened' even when opening fails; that only leaves
  // a warning.
  platform.openExternal(updateLinkUrl(update) ?? '').catch((error: unknown) => {
    console.warn('[appUpdate] The link could not be opened', error)
  })
  return 'opened'
}

function report(stage: string, message: string, update: UpdateInfo, facts: object = {}): void {
  const context = { latestBuild: update.latest_build, ...facts }
  Telemetry.report('app_update', stage, message, context)
}

/** Whether the installer can lead the user through the page on which a package is shared. */
async function canOpenPages(): Promise<boolean> {
  // An installer without this method counts as one that can't open pages.
  const capabilities = await platform.appInstaller.getCapabilities?.()
  return capabilities?.pageDownload === true
}
