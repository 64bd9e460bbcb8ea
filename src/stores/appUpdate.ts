import { defineStore, storeToRefs } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { i18n } from '@/locales'
import {
  type ReleaseRange,
  parseReleaseNotes,
  releaseNotesInRange,
} from '@/services/updates/releaseNotes'
import { useAutoDownload } from './appUpdate/useAutoDownload'
import { useDialogNotice } from './appUpdate/useDialogNotice'
import { usePackageDownload } from './appUpdate/usePackageDownload'
import { useClientConfigStore } from './clientConfig'

const CHECK_TIMEOUT_MS = 6000

/** New versions of the application: what they bring, and how they get here. */
export const useAppUpdateStore = defineStore('appUpdate', () => {
  const clientConfig = useClientConfigStore()
  const { forcing } = storeToRefs(clientConfig)
  const packages = usePackageDownload()

  /** The release notes as the server sent them. */
  const changelogItems = shallowRef<unknown>([])
  const changelogState = ref<'idle' | 'loading' | 'failed'>('idle')
  /** The update that has just been installed, until the user has read what it brought. */
  const postUpdate = shallowRef<{ version: string; range: ReleaseRange } | null>(null)
  /** The dialog that somebody asked for last. */
  const request = shallowRef<{ kind: 'update' | 'notice'; seq: number } | null>(null)

  const changelog = computed(() =>
    parseReleaseNotes(changelogItems.value, i18n.global.locale.value),
  )
  const postUpdateEntries = computed(() =>
    releaseNotesInRange(changelog.value, postUpdate.value?.range ?? null),
  )
  const updateAvailable = computed(
    () => clientConfig.fresh?.update?.status === 'optional' && clientConfig.updateAction !== 'none',
  )

  const openUpdateDialog = () => ask('update')
  const openNoticeDialog = () => ask('notice')

  function ask(kind: 'update' | 'notice'): void {
    request.value = { kind, seq: (request.value?.seq ?? 0) + 1 }
  }

  function markChangelogSeen(): void {
    postUpdate.value = null
  }

  /** Asks the server anew. An available update brings its own dialog. */
  async function checkForUpdates(): Promise<'failed' | 'available' | 'latest'> {
    const before = clientConfig.fetchedAt
    void clientConfig.fetch('manual')
    await loaded()
    if (clientConfig.fetchedAt === before) return 'failed'
    if (clientConfig.updateRequired) return 'available'
    if (!updateAvailable.value) return 'latest'
    void loadChangelog()
    openUpdateDialog()
    return 'available'
  }

  /** Waits for the configuration that is on its way, but not for ever. */
  function loaded(): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(finish, CHECK_TIMEOUT_MS)
      const stop = watch(() => clientConfig.loading, finishWhenLoaded)
      finishWhenLoaded(clientConfig.loading)

      function finishWhenLoaded(isLoading: boolean): void {
        if (!isLoading) finish()
      }
      function finish(): void {
        clearTimeout(timer)
        stop()
        resolve()
      }
    })
  }

  return {
    ...packages,
    ...useAutoDownload(packages),
    ...useDialogNotice(),
    changelogItems,
    changelog,
    changelogState,
    postUpdate,
    postUpdateEntries,
    updateAvailable,
    request,
    forcing,
    loadChangelog,
    markChangelogSeen,
    openUpdateDialog,
    openNoticeDialog,
    checkForUpdates,
  }
})

/** Release notes belong to packages. A browser, which has none, finds nothing to load. */
async function loadChangelog(): Promise<null> {
  return null
}
