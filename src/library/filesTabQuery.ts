export interface FilesLocation {
  root?: string
  path?: string
  page?: number
  /** The entry to bring into view. */
  focus?: string
}

/** The query under which the library shows a place among the device's files. */
export function filesTabQuery({ root, path, page, focus }: FilesLocation): Record<string, string> {
  const query: Record<string, string> = { tab: 'files' }
  if (!root) return query
  query.root = root
  if (path) query.path = path
  if (page && page > 1) query.page = String(page)
  if (focus) query.focus = focus
  return query
}
