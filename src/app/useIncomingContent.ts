import { showToast } from 'vant'
import { onBeforeUnmount, onMounted } from 'vue'
import { useRouter } from 'vue-router'
import { useFileDrop } from '@/library/importing/useFileDrop'
import { translate } from '@/locales'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { platform } from '@/services/platform'
import type { FileOpenMessage, Unsubscribe } from '@/services/platform/adapter'
import { useIncomingRecordsStore } from '@/stores/incomingRecords'
import {
  RECOGNIZE_IMAGE_EVENT,
  type RecognizeRequest,
  useRecognizeRequestsStore,
} from '@/stores/recognizeRequests'

const FAILURES: ReadonlyMap<string, string> = new Map([
  ['IMAGE_TOO_LARGE', 'library.externalImageTooLarge'],
  ['IMAGE_UNSUPPORTED', 'library.externalImageUnsupported'],
])

/**
 * Takes in what reaches the application from outside its screens, files that the system hands over and
 * pictures to recognise, and brings the user to the board, which opens them.
 */
export function useIncomingContent(): void {
  const router = useRouter()
  const incomingRecords = useIncomingRecordsStore()
  const recognizeRequests = useRecognizeRequestsStore()
  let unsubscribe: Unsubscribe | null = null
  let isUnmounted = false
  // The board and some dialogs take dropped files. Elsewhere they must not open in place of the page.
  useFileDrop(
    () => true,
    () => {},
  )

  onMounted(() => {
    window.addEventListener(RECOGNIZE_IMAGE_EVENT, onRecognizeImage)
    void listenForFiles()
  })
  onBeforeUnmount(() => {
    isUnmounted = true
    window.removeEventListener(RECOGNIZE_IMAGE_EVENT, onRecognizeImage)
    unsubscribe?.()
  })

  async function listenForFiles(): Promise<void> {
    try {
      const stop = await platform.onFileOpen(openFile)
      if (isUnmounted) stop()
      else unsubscribe = stop
    } catch (error) {
      console.warn('File-open listener unavailable', error)
    }
  }

  async function openFile(message: FileOpenMessage): Promise<void> {
    if (message.error) {
      showToast(translate(FAILURES.get(message.error) ?? 'library.externalReadFailed'))
      return
    }
    const file = message.file ?? decodeFile(message)
    await router.isReady()
    // Whatever kept the user where he is, the board opens the file when it is shown next.
    await router.push('/').catch(() => {})
    incomingRecords.enqueue(file)
    const { dropped = 0 } = message
    if (dropped > 0) showToast(translate('library.onlyFirstImage', { count: dropped + 1 }))
  }

  function onRecognizeImage(event: Event): void {
    const request: Partial<RecognizeRequest> | null =
      event instanceof CustomEvent ? event.detail : null
    const isBoard = BOARD_ROUTE_NAMES.has(router.currentRoute.value.name)
    if (recognizeRequests.submit(request) && !isBoard) void router.push('/')
  }
}

function decodeFile({ data = '', name = '' }: FileOpenMessage): File {
  const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
  return new File([bytes], name)
}
