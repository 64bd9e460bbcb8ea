import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

/** Any part of the page may ask for a recognition by this event of the window, with a request as its detail. */
export const RECOGNIZE_IMAGE_EVENT = 'qvo:recognize-image'

export interface RecognizeRequest {
  /** A picture of a board. */
  blob: Blob
  source: 'paste' | 'screenshot'
  /** It can be sent as it is. */
  prepared: boolean
}

/** The picture of a board that waits until the analysis screen recognises it. The last one counts. */
export const useRecognizeRequestsStore = defineStore('recognizeRequests', () => {
  const pending = shallowRef<RecognizeRequest | null>(null)
  /** Kept aside while the user signs in. */
  const parked = shallowRef<RecognizeRequest | null>(null)

  /** Answers whether there is a picture to recognise. */
  function submit(request: Partial<RecognizeRequest> | null | undefined): boolean {
    const { blob, source, prepared } = request ?? {}
    if (!(blob instanceof Blob) || blob.size === 0) return false
    pending.value = {
      blob,
      source: source === 'screenshot' ? source : 'paste',
      prepared: prepared === true,
    }
    return true
  }

  function take(): RecognizeRequest | null {
    const request = pending.value
    pending.value = null
    return request
  }

  function park(request: RecognizeRequest): void {
    parked.value = { ...request }
  }

  function unpark(restore: boolean): RecognizeRequest | null {
    const request = parked.value
    parked.value = null
    if (restore && request) pending.value = request
    return request
  }

  return { pending, parked, submit, take, park, unpark }
})
