/*
 * Zip archives built in memory, whole or damaged, go through `openArchive` as a `File`, and their
 * entries are read back as blobs. The shared `files` serve both the listing and the refusals. A
 * refused archive rejects on opening, a bad file inside it only on `read`. The last test goes past
 * `openArchive` to the synchronous functions of `zip`.
 */
import { crc32 } from 'node:zlib'
import { describe, expect, it, vi } from 'vitest'
import { buildZip, type ZipContent } from '../../../tests/support/buildZip'
import { mutateBytes } from '../../../tests/support/mutate'
import { ArchiveError } from './archiveError'
import { openArchive } from './openArchive'
import { listZipEntries, readZipEntry } from './zip'

/**
 * Table rows without a name pass undefined, so the default applies.
 */
const open = (bytes: Uint8Array, name = 'games.zip') =>
  openArchive(new File([Uint8Array.from(bytes)], name))

const large = 'x'.repeat(3_000_000)
const inner = buildZip([
  { name: 'c.pgn', data: 'C' },
  { name: 'deeper.zip', data: buildZip([]) },
])
/**
 * One more than `MAX_ARCHIVE_ENTRIES`. The limit is checked after `listNestedZip` returns, outside
 * its `catch`, so an inner archive like this refuses the whole one instead of landing in `unread`.
 */
const crowd = buildZip(Array.from({ length: 5001 }, () => ({ name: 'c' })))
const files: ZipContent[] = [
  { name: 'folder/' },
  { name: 'folder\\a.pgn', data: 'A', method: 0 },
  { name: [0xd6, 0xd0, 0x2e, 0x70, 0x67, 0x6e], data: large },
  { name: 'folder/more.ZIP', data: inner },
  { name: 'broken.zip', data: inner.subarray(0, 40) },
]

describe('a zip archive', () => {
  it('opens with the files of the archives in it, one level deep', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const { entries, unread } = await open(buildZip(files))
    expect(warn).toHaveBeenCalledOnce()
    // The ending of `more.ZIP` counts in either case and is cut to name the folder `folder/more`.
    expect(entries.map(({ path, size }) => [path, size])).toEqual([
      ['folder/a.pgn', 1],
      ['中.pgn', large.length],
      ['folder/more/c.pgn', 1],
      ['folder/more/deeper.zip', 31],
    ])
    expect(unread).toEqual(['broken.zip'])
    const [a, zhong, c, deeper] = await Promise.all(entries.map(({ read }) => read()))
    expect([await a.text(), await c.text(), deeper.type]).toEqual(['A', 'C', 'application/zip'])
    expect((await zhong.text()) === large).toBe(true)
  })

  it('has names read by themselves, together, or where one stands once more in UTF-8', async () => {
    // "上" alone is a letter in UTF-8, too.
    const [upper, lower, big5] = [
      [0xc9, 0xcf],
      [0xcf, 0xc2],
      [0xa4, 0xa4],
    ]
    // A foreign field of one byte comes first, so the search must step from 0 to 5 to find the
    // name's field. For "中" that one is 5 + 3 = 8 bytes long.
    const extra = (checksumOf: number[], name: string) => {
      const field = Buffer.concat([Buffer.of(1, 0, 0, 0, 0), Buffer.from(name)])
      field.writeUInt32LE(crc32(Buffer.from(checksumOf)), 1)
      return Buffer.concat([Buffer.of(0x55, 0x54, 1, 0, 9, 0x75, 0x70, field.length, 0), field])
    }
    const { entries } = await open(
      buildZip([
        { name: [...upper, 0x2f, ...upper] },
        { name: [...lower, 0xbb, 0xaf] },
        { name: [...Buffer.from('中')] },
        { name: [...Buffer.from('下')], flags: 0x800 },
        { name: big5, extra: extra(big5, '中') },
        { name: lower, extra: extra(upper, '上') },
      ]),
    )
    // The last name stays "下": its extra field says "上", but with the checksum of other bytes, so
    // it is ignored.
    expect(entries.map(({ path }) => path)).toEqual(['上/上', '下化', '中', '下', '中', '下'])
  })

  it('has Big5 names read as such', async () => {
    const name = Buffer.from('a4a4b0eab648b4d1b9efa7bd2fb35cbbc8a474a5fdb3d3a766b4dc', 'hex')
    // The bytes b3 5c are one letter whose second byte equals a backslash, so slashes may be
    // replaced only after decoding.
    const { entries } = await open(buildZip([{ name: [...name] }]))
    expect(entries[0].path).toBe('中國象棋對局/許銀川先勝呂欽')
  })

  it('is unpacked in turns when it is large', async () => {
    // Hardly anything to save, so that the packed data stays above a megabyte.
    const noise = crypto.getRandomValues(new Uint8Array(60_000))
    // The copies lie 60,000 bytes apart, beyond deflate's window of 32 KB, so none can refer to
    // the one before.
    const data = Buffer.concat(Array.from({ length: 40 }, () => noise))
    const [entry] = (await open(buildZip([{ name: 'a.txt', data }]))).entries
    expect(Buffer.from(await (await entry.read()).arrayBuffer()).equals(data)).toBe(true)
  })

  const whole = buildZip(files)
  // Limits apply to stated sizes: 60,000,000 is over the 52,428,800 allowed for one file, whatever
  // data is there.
  it.each([
    ['split', whole, 'a.zip.001'],
    ['split', buildZip(files, 1)],
    ['bad-archive', new TextEncoder().encode('something else')],
    ['bad-archive', whole.subarray(0, -40)],
    ['bad-archive', buildZip(files, 0, 9)],
    ['too-large', buildZip(files, 0, 0xffff)],
    ['encrypted', buildZip([...files, { name: 'b', flags: 1 }])],
    ['file-too-large', buildZip([{ name: 'b', size: 60_000_000 }])],
    ['web-unsupported', Uint8Array.of(0x37, 0x7a, 0xbc, 0xaf, 0x27, 0x1c)],
    ['too-many', buildZip([{ name: 'b.zip', data: crowd }])],
  ])('is refused: %s', async (code, bytes, name?: string) => {
    await expect(open(bytes, name)).rejects.toMatchObject({ code })
  })

  // These archives open, since their directories are sound; size and method are only held against
  // the data on `read`.
  it.each([
    ['bad-archive', { name: 'a', data: large, size: 10 }],
    ['bad-archive', { name: 'a', data: 'a', size: 10 }],
    ['bad-archive', { name: 'a', data: 'a', size: 10, method: 0 }],
    ['bad-archive', { name: 'a', data: 'a', method: 12 }],
    ['encrypted', { name: 'a', data: 'a', method: 99 }],
  ])('holds a file that can’t be read: %s, %#', async (code, file) => {
    const { entries } = await open(buildZip([file]))
    await expect(entries[0].read()).rejects.toMatchObject({ code })
  })

  it('holds a file with another letter than it was packed with, if it has a checksum', async () => {
    // Stored, not deflated, so that the text stands in the archive as it is and can be found and
    // overwritten.
    const bytes = Buffer.from(buildZip([{ name: 'a.pgn', data: 'h2e2', method: 0 }]))
    bytes.write('h2d2', bytes.indexOf('h2e2'))
    const { entries } = await open(bytes)
    await expect(entries[0].read()).rejects.toMatchObject({ code: 'bad-archive' })

    // The checksum stands 16 bytes into the directory's record; zero there counts as having none.
    bytes.writeUInt32LE(0, bytes.indexOf('PK\x01\x02') + 16)
    const unchecked = await open(bytes)
    expect(await (await unchecked.entries[0].read()).text()).toBe('h2d2')
  })

  it('is read or refused with a code, however damaged', () => {
    mutateBytes([buildZip(files.slice(0, 2)), inner], (bytes) => {
      try {
        for (const entry of listZipEntries(bytes)) readZipEntry(bytes, entry)
      } catch (error) {
        // An error of the language itself, such as a `RangeError`, has no code and would fail
        // here.
        expect(error).toHaveProperty('code')
      }
    })
    expect(new ArchiveError('empty').message).toBe('empty')
  })
})
