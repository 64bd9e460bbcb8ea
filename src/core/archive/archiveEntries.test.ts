/*
 * Checks the way of an archive from its first bytes and name to the game records inside. Paths are
 * cleaned or refused, sizes are held to limits, and the remaining files tell whether the archive
 * holds skins, records, both or neither. Tables of small cases pin down each rule.
 */
import { describe, expect, it } from 'vitest'
import {
  checkArchiveLimits,
  classifyArchiveEntries,
  prepareArchiveEntries,
  recordEntryDirectories,
  sanitizeArchivePath,
} from './archiveEntries'
import { archiveBaseName, isArchiveFile, isSplitVolumeName } from './archiveName'
import { sniffArchive } from './sniffArchive'

const entries = (...paths: string[]) => paths.map((path) => ({ path, size: 1 }))

it.each([
  ['a\\b/./c.pgn', 'a/b/c.pgn'],
  ['a//b.pgn', 'a/b.pgn'],
  ['../a.pgn', null],
  ['a/../../b.pgn', null],
  ['/etc/passwd', null],
  ['\\\\server\\a.pgn', null],
  ['C:\\a.pgn', null],
  ['.git/config', null],
  ['a/.hidden', null],
  ['__MACOSX/a.pgn', null],
  ['a/Thumbs.DB', null],
  ['./', null],
])('the path %s becomes %s', (path, clean) => {
  // Backslashes count as separators and empty or `.` steps vanish. Null stands for a refused path,
  // also when nothing is left, as with `./`.
  expect(sanitizeArchivePath(path)).toBe(clean)
})

it('leaves out folders and refused paths, and counts the latter', () => {
  const folder = { path: 'a', size: 0, directory: true }
  // A folder is known by its flag or by a closing slash and isn't counted; only `../e.pgn` is,
  // hence 1.
  expect(prepareArchiveEntries([folder, ...entries('b/', 'c\\d.pgn', '../e.pgn')])).toEqual({
    entries: entries('c/d.pgn'),
    dropped: 1,
  })
})

it.each([
  ['too-many', Array.from({ length: 5001 }, () => 60_000_000)],
  ['file-too-large', [1, 60_000_000, 200_000_000]],
  ['too-large', Array.from({ length: 5 }, () => 50_000_000)],
])('refuses what is %s', (code, sizes) => {
  // The lists also fix which limit is reported first: the second adds up to 260,000,001 bytes,
  // more than the third's 250,000,000, yet the single file is named.
  expect(() => checkArchiveLimits(sizes.map((size) => ({ size })))).toThrow(code)
})

describe('an archive', () => {
  it.each([
    ['both', ['wood/board.png', 'games/a.pgn', 'games/b.txt'], 2],
    ['skins', ['wood/board.png', 'wood/skin.txt', 'readme.txt'], 0],
    ['skins', ['wood/skin.json', 'wood/a.pgn'], 0],
    ['skins', ['x/SET.INI', 'x/piece.bmp', 'y/bk.png'], 0],
    ['records', ['a.XQF', 'b.txt', 'photo.png'], 2],
    ['none', ['photo.png', 'Set.ini', 'a.doc'], 0],
  ])('with %s is told by its files: %j', (kind, paths, records) => {
    // Text files count as records beside games, but not beside a skin, where `readme.txt` gives 0.
    const contents = classifyArchiveEntries(entries(...paths))
    expect([contents.kind, contents.records.length]).toEqual([kind, records])
  })

  it.each([
    [
      ['Games/a.pgn', 'Games/x/b.pgn'],
      [['games'], ['games', 'x']],
    ],
    [
      ['Games/a.pgn', 'b.pgn'],
      [['games', 'Games'], ['games']],
    ],
    [['x/a.pgn'], [['games', 'x']]],
  ])('keeps the folders of its games: %j', (paths, directories) => {
    // The archive's name without its ending is the outermost folder. A folder of the same name, in
    // whatever case, merges with it if it holds all the files, but stays when `b.pgn` lies beside
    // it.
    const records = recordEntryDirectories(entries(...paths), 'C:\\games.ZIP')
    expect(records.map((record) => record.directories)).toEqual(directories)
  })
})

it('knows archives by name or type, and the parts of a set', () => {
  const isArchive = (name: string, type = '') => isArchiveFile({ name, type })
  expect(isArchive('a.b.ZIP')).toBe(true)
  // The type is compared without regard to case or to what follows the semicolon.
  expect(isArchive('noname', 'Application/X-RAR; x=1')).toBe(true)
  expect(isArchive('zip')).toBe(false)
  const parts = ['a.z01', 'a.R99', 'a.zip.001', 'a.7z.002', 'a.part1.rar']
  // The last two names have no part number and drop out.
  expect([...parts, 'a.rar', 'a.part.rar'].filter(isSplitVolumeName)).toEqual(parts)
  // `.zip` stays whole because nothing stands before its dot.
  expect([' x/y .zip', '.zip', ''].map(archiveBaseName)).toEqual(['y', '.zip', 'archive'])
})

/**
 * Shared beginnings, to which the cases below add the bytes that set them apart.
 */
const rar5 = [0x52, 0x61, 0x72, 0x21, 0x1a, 7, 1, 0, 9, 9, 9, 9]
const rar4 = [0x52, 0x61, 0x72, 0x21, 0x1a, 7, 0, 9, 9]
it.each([
  ['zip', [0x50, 0x4b, 5, 6], 'zip'],
  ['spanned zip', [0x50, 0x4b, 7, 8], 'zip volume'],
  ['other PK', [0x50, 0x4b, 1, 2], 'null'],
  ['7z', [0x37, 0x7a, 0xbc, 0xaf, 0x27, 0x1c], '7z'],
  ['RAR 5', [...rar5, 10, 1, 0, 0], 'rar'],
  ['RAR 5 volume behind long numbers', [...rar5, 0x8a, 1, 1, 3, 0x85, 1, 7, 1], 'rar volume'],
  ['encrypted RAR 5', [...rar5, 10, 4, 0], 'rar encrypted'],
  ['cut RAR 5', rar5, 'rar'],
  ['RAR 4 volume', [...rar4, 115, 1, 0], 'rar volume'],
  ['encrypted RAR 4', [...rar4, 115, 128, 0], 'rar encrypted'],
  ['nothing', [0x50], 'null'],
])('tells by the first bytes: %s', (_, bytes, expected) => {
  const { kind, volume, encryptedHeaders } = sniffArchive(Uint8Array.from(bytes))
  // The template turns a null kind into the text `null`, which survives the filter, while flags
  // that are false drop out.
  const marks = [`${kind}`, volume && 'volume', encryptedHeaders && 'encrypted']
  expect(marks.filter(Boolean).join(' ')).toBe(expected)
})
