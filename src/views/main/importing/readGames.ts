import { showFailToast } from 'vant'
import { fileExtension } from '@/core/archive/paths'
import { type ReadRecord, readRecordFile } from '@/core/formats/readRecordFile'
import { IMAGE_FILE_EXTENSIONS } from '@/core/formats/recordExtensions'
import { readingFailureText } from '@/library/importing/readingFailure'
import { translate } from '@/locales'
import { noticeWhile } from '@/ui/popups/noticeWhile'
import { type PastedText, readPastedText } from './readPastedText'

export const isImageFile = ({ name }: File) => IMAGE_FILE_EXTENSIONS.includes(fileExtension(name))

/** A game, or a way to one. Says why there is none. */
export function readText(text: string): PastedText | null {
  try {
    const found = readPastedText(text)
    if (!found) showFailToast(translate('gui.import.invalid'))
    return found
  } catch (error) {
    showFailToast(readingFailureText(error, 'gui.import.invalid'))
    return null
  }
}

/** A game or a book; pictures are for others to read. Says why there is neither. */
export async function readFile(file: File): Promise<ReadRecord | null> {
  let failure: unknown
  const reading = readRecordFile(file).catch((error: unknown) => {
    failure = error
    return null
  })
  const found = await noticeWhile(translate('library.processing'), reading)
  if (!found) showFailToast(readingFailureText(failure, 'gui.import.invalidFile'))
  return found
}
