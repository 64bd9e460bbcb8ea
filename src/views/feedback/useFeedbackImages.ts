/*
 * Keeps the list of chosen pictures and shrinks each one in the background. A picture enters the
 * list as "processing" and ends as "done" or "failed"; the ones that are done make up the files to
 * send. Results find their picture by id, because the list may have changed while they were
 * prepared. The preview URLs belong to this list, which revokes them when a picture is replaced or
 * removed or the scope ends.
 */
import { showToast } from 'vant'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { imageType } from '@/core/imageType'
import { translate } from '@/locales'
import { downscaleImage } from '@/services/downscaleImage'
import { MOST_IMAGES } from './feedbackMessage'

const LONGEST_SIDE = 1600
const LARGEST_FILE = 1.5 * 1024 * 1024
/** Each is tried until the file is small enough. */
const QUALITIES = [0.8, 0.6, 0.45, 0.3]

export interface FeedbackImage {
  id: number
  file: File
  preview: string
  state: 'processing' | 'done' | 'failed'
}

/** The pictures that go along with a message, made small enough to be sent. */
export function useFeedbackImages() {
  const images = shallowRef<FeedbackImage[]>([])
  const finished = computed(() =>
    images.value.filter(({ state }) => state === 'done').map(({ file }) => file),
  )
  const isProcessing = computed(() => images.value.some(({ state }) => state === 'processing'))
  let lastId = 0

  onScopeDispose(() => {
    images.value.forEach(releasePreview)
    // With the list empty, a picture still being prepared finds no entry in change(), so no new
    // preview URL is created that nobody would revoke.
    images.value = []
  })

  function add(files: readonly File[]): void {
    // Failed and unfinished pictures take up places too, until they are removed.
    const free = MOST_IMAGES - images.value.length
    if (files.length > free) showToast(translate('feedback.errors.tooManyImages'))
    // take() adds its entry before it first waits, so the pictures stand in the order chosen and
    // the next add() already counts them.
    for (const file of files.slice(0, free)) void take(file)
  }

  async function take(file: File): Promise<void> {
    const id = ++lastId
    const preview = URL.createObjectURL(file)
    // The ref is shallow: only a new array makes the computed values run again, a push would not.
    images.value = [...images.value, { id, file, preview, state: 'processing' }]
    try {
      const prepared = await prepareImage(file)
      change(id, (image) => {
        releasePreview(image)
        return { id, file: prepared, preview: URL.createObjectURL(prepared), state: 'done' }
      })
    } catch (error) {
      console.warn('[feedback] The picture stays behind', error)
      // The entry keeps its file and preview, so the picture can still be shown, but it is left
      // out of the finished ones.
      change(id, (image) => ({ ...image, state: 'failed' }))
    }
  }

  /** Does nothing to a picture that was removed meanwhile. */
  function change(id: number, next: (image: FeedbackImage) => FeedbackImage): void {
    images.value = images.value.map((image) => (image.id === id ? next(image) : image))
  }

  function remove(image: FeedbackImage): void {
    releasePreview(image)
    images.value = images.value.filter(({ id }) => id !== image.id)
  }

  return { images, finished, isProcessing, add, remove }
}

const releasePreview = ({ preview }: FeedbackImage) => URL.revokeObjectURL(preview)

async function prepareImage(file: File): Promise<File> {
  // The first result of at most 1572864 bytes wins: with 2000000 bytes at 0.8 and 1400000 at 0.6,
  // the lower qualities are not tried.
  for (const quality of QUALITIES) {
    const smaller = await downscaleImage(file, LONGEST_SIDE, LONGEST_SIDE, quality)
    // Getting the very same file back means that nothing was redrawn, so another quality would not
    // help.
    if (smaller === file) return sendableAsItIs(file)
    if (smaller.size <= LARGEST_FILE) return smaller
  }
  throw new Error('图片太大')
}

/** This browser can't read the picture, but those who get it may. Other files would refuse the whole message. */
async function sendableAsItIs(file: File): Promise<File> {
  const head = new Uint8Array(await file.slice(0, 12).arrayBuffer())
  if (imageType(head) && file.size <= LARGEST_FILE) return file
  throw new Error('无法处理这张图片')
}
