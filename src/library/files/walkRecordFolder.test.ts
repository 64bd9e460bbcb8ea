/*
 * Runs the folder walk over listings held in memory, to check its order, its limits and how it
 * treats folders that can't be listed.
 */
import { expect, it } from 'vitest'
import { walkRecordFolder } from './walkRecordFolder'

const file = (path: string) => entry(path, false)
const folder = (path: string) => entry(path, true)
const entry = (path: string, directory: boolean) => {
  const name = path.slice(path.lastIndexOf('/') + 1)
  return { name, path, directory, modified: 0, size: 0 }
}

it('finds games level by level, and goes on past a folder that is shut', async () => {
  // "a" has no listing, so it throws and is counted in failedDirs. The photo is left out, and 9
  // comes before 10 because numbers in names sort by value.
  const listing = new Map([
    ['', [file('game 10.pgn'), folder('b'), file('photo.jpg'), folder('a'), file('game 9.XQF')]],
    ['b', [file('b/x.txt'), folder('b/deep')]],
    ['b/deep', [file('b/deep/y.cbl')]],
  ])
  const list = async (path: string) => {
    const found = listing.get(path)
    if (!found) throw new Error('Shut')
    return found
  }
  const { files, ...walk } = await walkRecordFolder(list)
  expect(walk).toEqual({ truncated: false, failedDirs: 1 })
  expect(files.map(({ relativeDirs, name }) => [...relativeDirs, name].join('/'))).toEqual([
    'game 9.XQF',
    'game 10.pgn',
    'b/x.txt',
    'b/deep/y.cbl',
  ])
  // Without the start there is nothing to go on with, so its error reaches the caller.
  listing.delete('')
  await expect(walkRecordFolder(list)).rejects.toThrow('Shut')
})

// The endless chain stops at the depth limit of 12 without a file. In the other case the file
// numbered 2001 finds 2000 kept and ends the walk.
it.each([
  ['folders in folders without end', (path: string) => [folder(`${path}/in`)], 0],
  ['too many games', () => Array.from({ length: 2001 }, (_, n) => file(`${n}.pgn`)), 2000],
])('says when there is more than it looks at: %s', async (_, list, found) => {
  const { files, truncated } = await walkRecordFolder(async (path) => list(path))
  expect([files.length, truncated]).toEqual([found, true])
})
