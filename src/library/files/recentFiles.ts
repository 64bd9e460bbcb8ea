/*
 * Keeps a short list of opened files in key-value storage. Each change reads the whole list,
 * alters it and writes it back through one function that sorts, removes duplicates and cuts to the
 * limit. Stored data is checked entry by entry on reading, so a damaged entry is dropped without
 * losing the rest.
 */
import { isJsonObject, textOf } from '@/core/records/jsonValue'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'
import type { FolderFile, HandedFile } from './externalFile'

/** A file of this device that was opened, and when. */
export type RecentFile = (FolderFile | HandedFile) & { time: number }

const KEY = 'external_recent_files'
const MOST_FILES = 8

/** Newest first. */
export function loadRecentFiles(): RecentFile[] {
  const stored = readStoredJson(KEY)
  // An entry that normalize turns down becomes an empty array, which flatMap leaves out.
  return Array.isArray(stored) ? tidy(stored.flatMap((value) => normalize(value) ?? [])) : []
}

export function recordRecentFile(file: FolderFile | HandedFile): void {
  // The new entry stands first because the sort is stable: at equal times it still wins over an
  // older entry of the same file.
  store([{ ...file, time: Date.now() }, ...loadRecentFiles()])
}

export function forgetRecentFile(file: FolderFile | HandedFile): RecentFile[] {
  return store(loadRecentFiles().filter((other) => keyOf(other) !== keyOf(file)))
}

export function forgetRecentFilesOfRoot(rootId: string): RecentFile[] {
  return store(loadRecentFiles().filter((file) => !('root' in file) || file.root !== rootId))
}

/** Without the files of folders that can't be opened any more. */
export function keepRecentFilesOfRoots(
  files: readonly RecentFile[],
  rootIds: readonly string[],
): RecentFile[] {
  // Files handed over by another application belong to no root and stay. This filters only the
  // given list and writes nothing.
  return files.filter((file) => !('root' in file) || rootIds.includes(file.root))
}

function store(files: readonly RecentFile[]): RecentFile[] {
  const kept = tidy(files)
  writeStoredJson(KEY, kept)
  return kept
}

/**
 * Sorting comes before removing duplicates, so the first entry met for a key is its latest. The
 * cut comes last, so duplicates take up no places.
 */
function tidy(files: readonly RecentFile[]): RecentFile[] {
  const newest = new Map<string, RecentFile>()
  for (const file of files.toSorted((a, b) => b.time - a.time)) {
    if (!newest.has(keyOf(file))) newest.set(keyOf(file), file)
  }
  return [...newest.values()].slice(0, MOST_FILES)
}

/**
 * The leading NUL keeps an absolute path from equalling a root and path joined by a line break.
 */
function keyOf(file: FolderFile | HandedFile): string {
  return 'absPath' in file ? `\0${file.absPath}` : `${file.root}\n${file.path}`
}

/**
 * Builds a fresh object from the known fields, so anything else in storage is left behind. A name
 * is required, along with either an absolute path or both root and path; an entry with all of them
 * counts as handed over.
 */
function normalize(stored: unknown): RecentFile | null {
  if (!isJsonObject(stored)) return null
  const text = (key: string) => textOf(stored[key])
  const name = text('name')
  // An entry without a numeric time stays, but sorts as the oldest.
  const time = typeof stored.time === 'number' ? stored.time : 0
  const [absPath, root, path] = ['absPath', 'root', 'path'].map(text)
  if (!name) return null
  if (absPath) return { absPath, name, folder: text('folder'), time }
  if (!root || !path) return null
  return { root, path, name, parent: text('parent'), folder: text('folder'), time }
}
