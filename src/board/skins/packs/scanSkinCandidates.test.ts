/*
 * Collects files, scans them for packs and compares the result with short rows of key, format,
 * title and contents. The archives are built by buildZip, which can also give entries odd names,
 * flags and sizes. Covered are the recognition of formats, nested and broken archives, titles, the
 * file limit and descriptions that can't be read.
 */
import { describe, expect, it, vi } from 'vitest'
import { buildZip, type ZipContent } from '../../../../tests/support/buildZip'
import { collectSkinFiles } from './collectSkinFiles'
import { scanSkinCandidates } from './scanSkinCandidates'
import type { SkinCandidate } from './skinCandidate'

const zip = (files: readonly ZipContent[], name = 'mine.zip') =>
  new File([Uint8Array.from(buildZip(files))], name)

async function scan(...files: File[]) {
  const found = await scanSkinCandidates(await collectSkinFiles(files, 'Loose'))
  return found.map(({ key, format, title, board, pieces, error }) => {
    const contents = [board && 'board', pieces && 'pieces'].filter(Boolean).join('+')
    // The last column holds the error where there is one, and otherwise which halves were found.
    return [key, format, title, error ?? contents]
  })
}

/**
 * Mixed line ends, spaces around "=" and a decimal have to be accepted.
 */
const INI = 'PieceLeft=1\r\nPieceTop = 1.5\nPieceWidth=20\nPieceHeight=20'
const named = (description: object) => JSON.stringify({ ext: 'png', ...description })

it('finds the packs of every program, each in its folder', async () => {
  // Folder a also has the files of an xqbridge pack, but skin.json decides. Folder c/Skins takes
  // its title from c, because "Skins" says nothing. The folders notes and d hold no pictures and
  // give no pack.
  const packs = zip([
    { name: '__MACOSX/x/board.png' },
    { name: 'notes/readme.txt' },
    { name: 'a/skin.json', data: named({ type: 'board', title: ' Mine ' }) },
    { name: 'a/Set.ini' },
    { name: 'a/piece.bmp' },
    { name: 'b/SET.INI', data: new Uint8Array(Buffer.from(`\uFEFF${INI}`, 'utf16le')) },
    { name: 'b/Piece.bmp' },
    { name: 'c/Skins/board.jpg' },
    { name: 'c/Skins/skin.txt' },
    { name: [0xd6, 0xd0, 0x2f, 0x72, 0x6b, 0x2e, 0x73, 0x76, 0x67] },
    { name: 'd/skin.txt' },
  ])
  expect(await scan(packs)).toEqual([
    ['mine/a', 'ours', 'Mine', 'board'],
    ['mine/b', 'xqbridge', 'b', 'pieces'],
    ['mine/c/Skins', 'qiyun', 'c', 'board'],
    ['mine/中', 'pxiangqi', '中', 'pieces'],
  ])
})

it('looks into archives in archives, and past one that is broken', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const inner = buildZip([{ name: 'wood/board.png' }])
  const outer = zip([
    { name: 'sets/b.zip', data: inner },
    { name: 'sets/broken.zip', data: inner.subarray(0, 30) },
  ])
  // The loose picture takes the title passed to collectSkinFiles, and the broken inner archive
  // costs a single warning but no pack.
  expect(await scan(outer, new File([], 'bk.png'))).toEqual([
    ['Loose', 'pxiangqi', 'Loose', 'pieces'],
    ['mine/sets/b/wood', 'pxiangqi', 'wood', 'board'],
  ])
  expect(warn).toHaveBeenCalledOnce()
})

it('goes on with the other files when an archive among them can’t be read', async () => {
  const broken = new File(['PK'], 'broken.zip')
  const unreadable: SkinCandidate[] = []
  const files = [broken, zip([{ name: 'board.png' }])]
  // With a list to put it in, the unreadable archive is noted there; without one, as in the last
  // line of this test, the call rejects.
  expect(await collectSkinFiles(files, 'Loose', unreadable)).toMatchObject([
    { path: 'mine/board.png' },
  ])
  expect(unreadable).toMatchObject([{ title: 'broken.zip', format: null }])
  await expect(collectSkinFiles([broken])).rejects.toThrow('不是 zip')
})

it('keeps archives of one name apart that lie in different folders', async () => {
  // Browsers fill webkitRelativePath when a folder is chosen; here it has to be defined by hand.
  // "skin" is too general for a title, so the folder above gives it.
  const inFolder = (folder: string) =>
    Object.defineProperty(zip([{ name: 'board.png' }], 'skin.zip'), 'webkitRelativePath', {
      value: `Sets/${folder}/skin.zip`,
    })
  expect(await scan(inFolder('Jade'), inFolder('Wood'))).toEqual([
    ['Sets/Jade/skin', 'pxiangqi', 'Jade', 'board'],
    ['Sets/Wood/skin', 'pxiangqi', 'Wood', 'board'],
  ])
})

it('leaves out a pack of which it can’t take all files', async () => {
  const crowd = (folder: string, count: number): ZipContent[] =>
    Array.from({ length: count }, (_, index) => ({ name: `${folder}/${index}.png` }))
  // Each folder holds 2001 files. The first fits within the limit, the second no longer does, and
  // b is dropped although it has a board.
  const files = [
    { name: 'a/board.png' },
    ...crowd('a', 2000),
    { name: 'b/board.png' },
    ...crowd('b', 2000),
  ]
  expect(await scan(zip(files))).toEqual([['mine/a', 'pxiangqi', 'a', 'board']])
})

describe('a description that can’t be read', () => {
  const own = (data: string) => [{ name: 'skin.json', data }]
  const bridge = (data: string) => [{ name: 'Set.ini', data }, { name: 'piece.bmp' }]
  // The ini cases show that "1e2" isn't taken for a number and that a width of 0 is refused. Flag
  // 1 marks an encrypted entry, and 51,000,000 bytes is more than the 48 MiB (50,331,648) allowed
  // for one.
  it.each([
    [own('{'), /JSON/],
    [own('[]'), '格式不对'],
    [own(named({})), '缺少 type'],
    [own(named({ type: 'board', ext: 'jpg' })), 'webp / png'],
    [bridge(INI.replace('1.5', '1e2')), '缺少 PieceTop'],
    [bridge(INI.replace('20', '0')), '尺寸不对'],
    [[{ name: 'skin.json', data: 'x', flags: 1 }], '有密码'],
    [[{ name: 'skin.json', size: 51_000_000 }], '太大'],
  ])('%#: is listed with the reason', async (files, reason) => {
    const [[, , title, error]] = await scan(zip(files))
    expect(title).toBe('mine')
    expect(error).toMatch(reason)
  })
})
