import { dirName } from '@/core/archive/paths'

export const SKIN_FILES_MAX = 3000

/** A set that the limit cuts in two is left out: half a set would be imported as if it were whole. */
export function limitSkinFiles<Entry extends { path: string }>(files: readonly Entry[]): Entry[] {
  const cutFolders = new Set(files.slice(SKIN_FILES_MAX).map(({ path }) => dirName(path)))
  return files.slice(0, SKIN_FILES_MAX).filter(({ path }) => !cutFolders.has(dirName(path)))
}
