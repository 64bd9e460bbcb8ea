import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import {
  type BoardImageRequest,
  type BoardImages,
  loadBoardImages,
  loadBoardMarks,
} from './boardImages'
import { idleMoment } from './idleMoment'

const MAX_RETRIES = 5
const RETRY_STEP_MS = 3000

/**
 * Keeps the pictures of a board's two skins: loads them anew when a skin changes, and tries again
 * when some are missing. `onImageReady` runs as soon as one can play, also after failures; the marks
 * of the board follow.
 */
export function useBoardImages(request: () => BoardImageRequest, onImageReady: () => void) {
  const imgResources = shallowRef<BoardImages>(new Map())
  const imgResourceReady = ref(false)
  /** The board or some piece is without its picture, and can't be seen. */
  const incomplete = ref(false)
  const boardContentUrl = shallowRef<string | null>(null)

  const loads = latestOnly()
  let imagesMissing = false
  let imageRetries = 0
  let imageRetryTimer: ReturnType<typeof setTimeout> | undefined

  async function loadImageResources(): Promise<void> {
    const isCurrent = loads.begin()
    const add = (images: BoardImages) => {
      imgResources.value = new Map([...imgResources.value, ...images])
    }
    const board = await loadBoardImages(request(), isCurrent)
    if (!board) return
    add(board.images)
    incomplete.value = board.incomplete
    boardContentUrl.value = board.boardContentUrl
    imgResourceReady.value = true
    onImageReady()

    await idleMoment()
    if (!isCurrent()) return
    const isMarkMissing = await loadBoardMarks(request().boardSkin, (marks) => {
      if (isCurrent()) add(marks)
    })
    if (!isCurrent()) return
    imagesMissing = board.incomplete || isMarkMissing
    clearTimeout(imageRetryTimer)
    if (imagesMissing) {
      imageRetryTimer = setTimeout(retryMissingImages, RETRY_STEP_MS * (imageRetries + 1))
    } else {
      imageRetries = 0
    }
  }

  /** Until the new pictures are there the board keeps its last look. */
  function reloadImageResources(): Promise<void> {
    imageRetries = 0
    imgResourceReady.value = false
    imgResources.value = new Map()
    boardContentUrl.value = null
    return loadImageResources()
  }

  function retryMissingImages(): void {
    if (!imagesMissing || imageRetries >= MAX_RETRIES || document.hidden) return
    clearTimeout(imageRetryTimer)
    imageRetries++
    void loadImageResources()
  }

  watch(
    () => [request().boardSkin, request().pieceSkin],
    () => void reloadImageResources(),
    { deep: true },
  )
  document.addEventListener('visibilitychange', retryMissingImages)
  window.addEventListener('online', retryMissingImages)
  onScopeDispose(() => {
    loads.cancel()
    clearTimeout(imageRetryTimer)
    document.removeEventListener('visibilitychange', retryMissingImages)
    window.removeEventListener('online', retryMissingImages)
  })
  void loadImageResources()

  return {
    imgResources,
    imgResourceReady,
    incomplete,
    boardContentUrl,
  }
}
