import { dataText, kestruneInfoKeys, type KestruneInfo, type KestruneInfoKey } from './info'
import { stripTags } from './values'

export interface Tag {
  name: string
  value: string
}

export function writeTag(form: string, name: string | number, value: string): string {
  return `[${form}_${name}]${value}[/${form}_${name}]`
}

/**
 * Files come with any line ends or none, so lines mean nothing. A tag that nothing closes runs on to
 * the next one.
 */
export function readTags(text: string, form: string, closingForm = form): Tag[] {
  const tags: Tag[] = []
  for (const piece of text.split(`[${form}_`).slice(1)) {
    const nameEnd = piece.indexOf(']')
    if (nameEnd < 0) continue
    const valueEnd = piece.indexOf(`[/${closingForm}_`, nameEnd)
    tags.push({
      name: piece.slice(0, nameEnd),
      value: piece.slice(nameEnd + 1, valueEnd < 0 ? undefined : valueEnd),
    })
  }
  return tags
}

/** A record always has a result, and of the rest what its tags hold. */
export function readInfo(tags: Tag[], nameOf: (key: KestruneInfoKey) => string): KestruneInfo {
  const info: KestruneInfo = {}
  for (const key of kestruneInfoKeys) {
    const value = tags.find(({ name }) => name === nameOf(key))?.value
    if (value) info[key] = stripTags(value)
  }
  info.result = dataText(info.result ?? '', 'result')
  return info
}
