import { Utils } from '@/core/board/utils'

/** A text as the name of a file, without what file systems refuse in one. */
export function toFileName(text: string): string {
  return text.replace(/[\\/:*?"<>|]/g, '_')
}

/** For a file that nobody has named, by local time: "qivora_2026_01_31_14_23_05". */
export function stampedFileName(): string {
  return `qivora_${Utils.getTimeStr().replace(/[-: ]/g, '_')}`
}
