import type { NativeFolderEntry } from '@/services/platform/adapter'
import { filterFolderEntries } from './folderEntries'

const MAX_DEPTH = 12
const MAX_FILES = 2000
const MAX_FOLDERS = 2000

interface FoundFile {
  name: string
  path: string
  /** The folders between the start and the file. */
  relativeDirs: string[]
}

export interface FolderWalk {
  files: FoundFile[]
  /** There is more than was looked at. */
  truncated: boolean
  /** Folders that couldn't be listed. */
  failedDirs: number
}

/** Finds the games of a folder and of those in it, level by level. A start that can't be listed throws. */
export async function walkRecordFolder(
  listFolder: (path: string) => Promise<readonly NativeFolderEntry[]>,
  { maxDepth = MAX_DEPTH, maxFiles = MAX_FILES, maxDirs = MAX_FOLDERS, stopAtFirst = false } = {},
): Promise<FolderWalk> {
  const walk: FolderWalk = { files: [], truncated: false, failedDirs: 0 }
  const folders = [{ path: '', relativeDirs: [] as string[] }]
  for (const [listed, { path, relativeDirs }] of folders.entries()) {
    if (listed === maxDirs) return { ...walk, truncated: true }
    const entries = await listFolder(path).catch((error: unknown) => {
      if (listed === 0) throw error
      walk.failedDirs += 1
      return []
    })
    for (const entry of filterFolderEntries(entries)) {
      if (!entry.directory) {
        if (walk.files.length === maxFiles) return { ...walk, truncated: true }
        walk.files.push({ name: entry.name, path: entry.path, relativeDirs })
        if (stopAtFirst) return { ...walk, truncated: false }
      } else if (relativeDirs.length + 1 < maxDepth) {
        folders.push({ path: entry.path, relativeDirs: [...relativeDirs, entry.name] })
      } else {
        walk.truncated = true
      }
    }
    if (walk.truncated) return walk
  }
  return walk
}
