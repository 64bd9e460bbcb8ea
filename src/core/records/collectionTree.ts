export const MAX_COLLECTION_DEPTH = 12

interface TreeItem {
  id: string
  parent_id?: string | null
}

export interface TreePlace {
  /** 0 for a root. */
  depth: number
  /** The titles from the root down, joined by " / ". */
  path: string
  /** The path with everything between the root and the collection left out. */
  shortPath: string
}

/**
 * The collections in tree order, each with its place. A collection whose parent isn't in the list
 * becomes a root; collections that are each other's parents are left out.
 */
export function flattenCollectionTree<T extends TreeItem & { title: string }>(
  collections: readonly T[] | null | undefined,
): (T & TreePlace)[] {
  const list = collections ?? []
  const known = new Set(list.map((item) => item.id))
  const children = groupByParent(list, (parent) => known.has(parent))
  const enter = (items: readonly T[] = [], above: string[] = []) =>
    items.map((item) => ({ item, titles: [...above, item.title] })).toReversed()

  const rows: (T & TreePlace)[] = []
  const visited = new Set<string>()
  const pending = enter(children.get(null))
  for (let next = pending.pop(); next; next = pending.pop()) {
    const { item, titles } = next
    if (visited.has(item.id)) continue
    visited.add(item.id)
    rows.push({ ...item, ...placeOf(titles) })
    pending.push(...enter(children.get(item.id), titles))
  }
  return rows
}

/** The roots themselves and everything below them. */
export function collectionSubtreeIds(
  collections: readonly TreeItem[],
  roots: string | readonly (string | null | undefined)[],
): Set<string> {
  const children = groupByParent(collections.filter((item) => typeof item.id === 'string'))
  const pending = (typeof roots === 'string' ? [roots] : [...roots]).filter((id) => !!id)
  const found = new Set<string>()
  for (let id = pending.pop(); id; id = pending.pop()) {
    if (found.has(id)) continue
    found.add(id)
    pending.push(...(children.get(id) ?? []).map((item) => item.id))
  }
  return found
}

function groupByParent<T extends TreeItem>(
  items: readonly T[],
  isParent: (id: string) => boolean = () => true,
): Map<string | null, T[]> {
  const groups = new Map<string | null, T[]>()
  for (const item of items) {
    const parent = item.parent_id && isParent(item.parent_id) ? item.parent_id : null
    const group = groups.get(parent)
    if (group) group.push(item)
    else groups.set(parent, [item])
  }
  return groups
}

function placeOf(titles: string[]): TreePlace {
  const depth = titles.length - 1
  const path = titles.join(' / ')
  return { depth, path, shortPath: depth < 2 ? path : `${titles[0]} / … / ${titles[depth]}` }
}
