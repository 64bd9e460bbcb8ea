import { showFailToast } from 'vant'
import { nextTick, onActivated, onDeactivated, type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { translate } from '@/locales'
import { useIncomingRecordsStore } from '@/stores/incomingRecords'
import { confirmed } from '@/ui/popups/confirmed'

export interface IncomingFilesOptions {
  /** Saves what saves itself. */
  flushAutoSave: () => Promise<void>
  /** Something on the board would be missed that its guard doesn't ask about. */
  shouldAskBeforeOpen: () => boolean
  openFiles: (files: readonly File[]) => Promise<void>
}

/** Opens the files that the system hands to the application, one after the other. */
export function useIncomingFiles(options: IncomingFilesOptions): {
  openedFromFile: Readonly<Ref<boolean>>
} {
  const incoming = useIncomingRecordsStore()
  const route = useRoute()
  /** Somebody is here for a game of his own. */
  const openedFromFile = ref(false)
  let isShown = false
  let isDraining = false

  onActivated(() => {
    isShown = true
    void drain()
  })
  onDeactivated(() => (isShown = false))
  watch([() => incoming.files, () => route.path], drain)

  async function drain(): Promise<void> {
    if (isDraining) return
    isDraining = true
    try {
      await nextTick()
      for (let file = takeNext(); file; file = takeNext()) await open(file)
    } finally {
      isDraining = false
    }
  }

  const takeNext = () => (isShown && route.path === '/' ? incoming.take() : undefined)

  /** A file that fails doesn't hold up those behind it. */
  async function open(file: File): Promise<void> {
    openedFromFile.value = true
    try {
      await options.flushAutoSave()
      const isWanted =
        !options.shouldAskBeforeOpen() ||
        (await confirmed({
          title: translate('library.openFile'),
          message: translate('library.replaceBoard'),
          confirmText: translate('library.open'),
        }))
      if (isWanted) await options.openFiles([file])
    } catch (error) {
      console.warn('[import] The file could not be opened', error)
      showFailToast(translate('library.externalReadFailed'))
    }
  }

  return { openedFromFile }
}
