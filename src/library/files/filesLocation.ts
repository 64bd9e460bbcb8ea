/*
 * Turns query values into a tab and a place among the opened folders, and compares such places. A
 * place has three levels: no root is the list of folders, a root with an empty path is an opened
 * folder, and a path lies inside it.
 */
import { dirName } from '@/core/archive/paths'
import { textOf } from '@/core/records/jsonValue'
import type { FilesLocation } from '../filesTabQuery'
import { pageFromQuery } from '../lists/pages'

type Query = Readonly<Record<string, unknown>>
type Folder = Pick<FilesLocation, 'root' | 'path'>

/** A folder with the name to show for it: a path may say little. */
export type NamedFolder = { root: string; path: string; page?: number; name: string }

export function recordsTabOf({ tab }: Query): 'mine' | 'official' | 'files' {
  return tab === 'official' || tab === 'files' ? tab : 'mine'
}

/** Without a root: the list of all open folders. */
export function filesLocationOf(query: Query): { root: string; path: string; page: number } {
  const { root, path } = query
  if (typeof root !== 'string' || !root) return { root: '', path: '', page: 1 }
  return { root, path: textOf(path), page: pageFromQuery(query) }
}

/**
 * From "a/b" the way leads to "a", then to the root's own folder, then to the list, which is its
 * own parent.
 */
export function parentFilesLocation({ root = '', path = '' }: Folder) {
  return path ? { root, path: dirName(path) } : { root: '', path: '' }
}

export function isAncestorFolder(outer: Folder, inner: Folder): boolean {
  if (!inner.root) return false
  if (!outer.root) return true
  // The slash keeps "a" from containing "ab". For a whole root the start is empty and fits every
  // path, so the root itself is ruled out by the inequality below.
  const start = outer.path ? `${outer.path}/` : ''
  const path = inner.path ?? ''
  return outer.root === inner.root && path !== (outer.path ?? '') && path.startsWith(start)
}
