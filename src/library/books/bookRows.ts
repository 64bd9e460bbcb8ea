import type { CblBook, CblGameInfo } from '@/core/formats/cblBook'
import { trimText } from '@/core/records/jsonValue'
import { translate } from '@/locales'

/** A game in the list of its book. */
export interface BookRow {
  /** Its place in the book. */
  index: number
  title: string
  detail: string
  /** What a search looks at. */
  search: string
}

export function listBookRows({ books }: CblBook): BookRow[] {
  const versus = translate('records.cbl.vs')
  const untitled = translate('records.cbl.untitled')
  return books.map(({ info }, index) => {
    const { title, red, black, result, event, date } = trimmed(info)
    const pairing = [red, black].filter(Boolean).join(` ${versus} `)
    // Without a title the players stand in its place.
    const known = [title && pairing, result === '*' ? '' : result, event, date]
    return {
      index,
      title: title || pairing || untitled,
      detail: known.filter(Boolean).join(' · '),
      search: [title, red, black, event, date].join(' ').toLowerCase(),
    }
  })
}

/** The rows that hold every word of the query. */
export function filterBookRows(rows: readonly BookRow[], query: string): readonly BookRow[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean)
  return words.length > 0
    ? rows.filter(({ search }) => words.every((word) => search.includes(word)))
    : rows
}

function trimmed(info: CblGameInfo) {
  return {
    title: trimText(info.title),
    red: trimText(info.red),
    black: trimText(info.black),
    result: trimText(info.result),
    event: trimText(info.event),
    date: trimText(info.date),
  }
}
