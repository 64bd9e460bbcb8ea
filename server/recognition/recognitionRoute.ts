import { type Context, Hono } from 'hono'
import { isPreparedJpeg, readJpegSize } from '@/core/jpegSize'
import { countUse } from '../accounts/allowances'
import { limitBody } from '../http/bodyLimit'
import { readForm, readImage } from '../http/images'
import { type Wording, languageOf, word } from '../http/wording'
import type { Services } from '../services'
import { recognizeInTurn } from './recognitionQueue'

const LARGEST_IMAGE = 8 * 1024 * 1024

/** Pictures that sharpen while they load have some ten. */
const MOST_SCANS = 50
const SCAN = Buffer.from([0xff, 0xda])

/** Speaks a form of its own, in which 200 is success and 400 a picture without a board. */
export function recognitionRoute({ database, addressOf }: Services) {
  const routes = new Hono()

  routes.post('/board_recognition', limitBody(LARGEST_IMAGE + 64 * 1024), async (c) => {
    const { isExceeded } = await countUse(database, 'pictures of a client', addressOf(c))
    if (isExceeded) return refuse(c, 429, 'tooManyTries')
    const image = await readImage((await readForm(c)).get('image'), LARGEST_IMAGE)
    if (!image || !readJpegSize(image.bytes)) return refuse(c, 415, 'pictureUnreadable')
    // A few bytes can claim a picture of gigabytes.
    if (!isPreparedJpeg(image.bytes)) return refuse(c, 413, 'tooLarge')
    // A few bytes more draw the whole picture once more.
    if (countScans(image.bytes) > MOST_SCANS) return refuse(c, 415, 'pictureUnreadable')

    const result = await recognizeInTurn(image.bytes)
    if (result.kind === 'busy') return refuse(c, 503, 'recognitionBusy')
    if (result.kind === 'tooSlow') return refuse(c, 504, 'pictureTooSlow')
    if (result.kind === 'unreadable') return refuse(c, 415, 'pictureUnreadable')
    if (result.kind === 'noBoard') return c.json({ code: 400, msg: '', data: null })
    const { fen, perspective, isSure } = result.recognition
    return c.json({
      code: 200,
      msg: '',
      data: { fen, high_confidence: isSure, perspective },
    })
  })

  return routes
}

/** Within a scan's own data the bytes that begin one never come. */
function countScans(jpeg: Uint8Array): number {
  const bytes = Buffer.from(jpeg.buffer, jpeg.byteOffset, jpeg.byteLength)
  let count = 0
  for (let at = bytes.indexOf(SCAN); at >= 0; at = bytes.indexOf(SCAN, at + 2)) count++
  return count
}

function refuse(c: Context, code: number, wording: Wording) {
  return c.json({
    code,
    msg: word(wording, languageOf(c.req.header('Accept-Language'))),
    data: null,
  })
}
