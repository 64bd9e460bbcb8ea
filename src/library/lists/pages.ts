type Query = Readonly<Record<string, unknown>>

/** As many page numbers as are shown at the most; a gap takes the place of one. */
const MOST_SHOWN = 7

/** The page that an address asks for. */
export function pageFromQuery({ page }: Query): number {
  const number = Number.parseInt(String(page), 10)
  return number >= 1 ? number : 1
}

/** The first page leaves the address. */
export function withPageQuery<Given extends Query>(query: Given, page: number) {
  const { page: _before, ...others } = query
  return page > 1 ? { ...others, page: String(page) } : others
}

export function pageCount(total: number, size: number): number {
  return Math.max(1, Math.ceil((Number(total) || 0) / size))
}

export function clampPage(page: number, total: number, size: number): number {
  return Math.max(1, Math.min(page, pageCount(total, size)))
}

export function pageSlice<Item>(items: readonly Item[], page: number, size: number): Item[] {
  return items.slice((page - 1) * size, page * size)
}

/** The page numbers to offer: both ends, and those around the current page. */
export function pageWindow(page: number, pages: number): (number | 'gap')[] {
  if (pages <= MOST_SHOWN) return numbersFrom(1, pages)
  if (page <= 4) return [...numbersFrom(1, 5), 'gap', pages]
  if (page >= pages - 3) return [1, 'gap', ...numbersFrom(pages - 4, pages)]
  return [1, 'gap', ...numbersFrom(page - 1, page + 1), 'gap', pages]
}

const numbersFrom = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, place) => first + place)

/** The page that somebody typed; null for a text without a digit. */
export function parsePageInput(text: string, pages: number): number | null {
  const digits = text.replace(/\D/g, '')
  return digits ? Math.max(1, Math.min(Number(digits), Math.max(1, pages))) : null
}
