import { closeToast, showFailToast, showLoadingToast } from 'vant'
import { fileExtension } from '@/core/archive/paths'
import {
  IMAGE_FILE_EXTENSIONS,
  type ReadRecord,
  readRecordFile,
} from '@/core/formats/readRecordFile'
import { readingFailureKey } from '@/library/importing/readingFailure'
import { translate } from '@/locales'
import { type PastedText, readPastedText } from './readPastedText'

/** Most files are read before anybody could see a notice. */
const NOTICE_DELAY_MS = 300

export const isImageFile = ({ name }: File) => IMAGE_FILE_EXTENSIONS.includes(fileExtension(name))

/** A game, or a way to one. Says why there is none. */
export function readText(text: string): PastedText | null {
  try {
    const found = readPastedText(text)
    if (!found) showFailToast(translate('gui.import.invalid'))
    return found
  } catch (error) {
    showFailToast(translate(readingFailureKey(error, 'gui.import.invalid')))
    return null
  }
}

/** A game or a book; pictures are for others to read. Says why there is neither. */
export async function readFile(file: File): Promise<ReadRecord | null> {
  let hasNotice = false
  const timer = setTimeout(() => {
    hasNotice = true
    showLoadingToast({
      message: translate('library.processing'),
      duration: 0,
      forbidClick: true,
    })
  }, NOTICE_DELAY_MS)
  let failure: unknown
  const found = await readRecordFile(file).catch((error: unknown) => {
    failure = error
    return null
  })
  clearTimeout(timer)
  if (hasNotice) closeToast()
  if (!found) showFailToast(translate(readingFailureKey(failure, 'gui.import.invalidFile')))
  return found
}
