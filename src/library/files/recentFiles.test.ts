/*
 * Runs the list of recent files against a storage stub backed by a map that is emptied before each
 * test, covering order, limit, removal and damaged data.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import {
  forgetRecentFile,
  forgetRecentFilesOfRoot,
  loadRecentFiles,
  recordRecentFile,
} from './recentFiles'

const stored = new Map<string, string>()
beforeEach(() => {
  stored.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  })
})

const inRoot = (root: string, path: string) => ({
  root,
  path,
  name: path,
  parent: '',
  folder: root,
})
const handed = (absPath: string) => ({ absPath, name: 'handed', folder: '' })
const names = () => loadRecentFiles().map((file) => ('root' in file ? file.path : file.absPath))

it('keeps eight files, the newest first and each once', () => {
  vi.useFakeTimers()
  for (const name of ['1', '2', '3', '4', '5', '6', '7', '8', '9', '4']) {
    // Each file needs a time of its own, since the list is sorted by time. The ninth file pushes
    // out "1", and opening "4" again moves it to the front instead of adding it twice.
    vi.advanceTimersByTime(1)
    recordRecentFile(inRoot('a', name))
  }
  vi.useRealTimers()
  expect(names()).toEqual(['4', '9', '8', '7', '6', '5', '3', '2'])
})

it('forgets a folder with its files, and no file that came another way', () => {
  // The handed path "a\nx" reads just like root "a" joined with path "x", yet the two must count
  // as different files.
  for (const file of [inRoot('a', 'x'), inRoot('b', 'y'), handed('a\nx')]) recordRecentFile(file)
  forgetRecentFilesOfRoot('a')
  // Files recorded within one millisecond have no certain order by time, hence the sorting.
  expect(names().toSorted()).toEqual(['a\nx', 'y'])
  forgetRecentFile(handed('a\nx'))
  expect(names()).toEqual(['y'])
})

it('reads what is stored without trust', () => {
  // Only the handed file survives: its unusable time becomes 0, while the others are no objects or
  // lack a path.
  const files = [
    null,
    3,
    { name: 'x' },
    { ...handed('z'), time: 'late' },
    { ...inRoot('a', ''), time: 1 },
  ]
  stored.set('external_recent_files', JSON.stringify(files))
  expect(loadRecentFiles()).toEqual([{ ...handed('z'), time: 0 }])
  stored.set('external_recent_files', '{')
  expect(loadRecentFiles()).toEqual([])
})
