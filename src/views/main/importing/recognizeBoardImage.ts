/*
 * Sends a picture to the recognition service and turns the reply into a position, a toast and a
 * telemetry report. Consent comes first, then the picture is brought to an acceptable size and
 * sent. Success needs both the HTTP status and the code inside the reply to be 200. Failures end
 * in a toast and null instead of an exception once consent is given.
 */
import { showFailToast, showLoadingToast, showSuccessToast } from 'vant'
import { errorMessage } from '@/core/errorMessage'
import { isPreparedJpeg, MAX_IMAGE_SIDE } from '@/core/jpegSize'
import { pastedImageName } from '@/library/importing/pastedImage'
import { translate } from '@/locales'
import { downscaleImage } from '@/services/downscaleImage'
import { platform } from '@/services/platform'
import type { RecognitionReply } from '@/services/platform/adapter'
import { Telemetry } from '@/services/telemetry'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'

/** The size of a JPEG stands at its beginning. */
const HEAD_BYTES = 64 * 1024

export interface RecognizedBoard {
  fen: string
  /** Which side the picture was taken from. */
  perspective: string
}

/** Asks the server which position a picture shows. Says how that went; null when there is none. */
export async function recognizeBoardImage(
  image: Blob,
  { prepared = false } = {},
): Promise<RecognizedBoard | null> {
  if (!(await usePrivacyConsentStore().requestConsent())) return null
  // Duration 0 keeps this toast up until the one that tells the outcome takes its place.
  showLoadingToast({
    message: translate('gui.recognize.loading'),
    duration: 0,
    forbidClick: true,
  })
  const start = performance.now()
  // A null message means success. A reply with status 200 and code 400 is reported as `code=400`
  // and not ok, and a thrown error has status 0.
  const report = (message: string | null, status: number) => {
    const ms = Math.round(performance.now() - start)
    Telemetry.report('recognition', null, message, { ok: message === null, ms, status })
  }
  try {
    const reply = await platform.recognizeBoard(await prepareUpload(image, prepared))
    const { status, data } = reply
    report(isFound(reply) ? null : `code=${data?.code}`, status)
    return takeReply(reply)
  } catch (error) {
    const message = errorMessage(error)
    report(message, 0)
    showFailToast(translate('gui.recognize.requestFailed', { error: message }))
    return null
  }
}

async function prepareUpload(image: Blob, prepared: boolean): Promise<File> {
  const file =
    image instanceof File && image.name
      ? image
      : new File([image], pastedImageName(image), { type: image.type || 'image/png' })
  // The caller's word isn't enough: the first 64 KiB must confirm it, or the picture is scaled
  // down like any other.
  if (prepared) {
    const head = new Uint8Array(await file.slice(0, HEAD_BYTES).arrayBuffer())
    if (isPreparedJpeg(head)) return file
  }
  return downscaleImage(file, MAX_IMAGE_SIDE, MAX_IMAGE_SIDE)
}

const isFound = ({ status, data }: RecognitionReply) => status === 200 && data?.code === 200

function takeReply(reply: RecognitionReply): RecognizedBoard | null {
  const { status, data } = reply
  const found = isFound(reply) ? data?.data : null
  // Low confidence changes only the toast. The board is returned all the same, so a caller can't
  // tell the two apart by the result.
  if (found?.high_confidence) {
    showSuccessToast(translate('gui.recognize.success'))
  } else if (found) {
    showFailToast(translate('gui.recognize.lowConfidence'))
  } else if (status !== 200) {
    showFailToast(translate('gui.recognize.requestFailedStatus', { status }))
  } else if (data?.code === 400) {
    showFailToast(translate('gui.recognize.noBoard'))
  } else {
    const msg = data?.message || data?.msg || ''
    showFailToast(translate('gui.recognize.failed', { msg }))
  }
  return found ?? null
}
