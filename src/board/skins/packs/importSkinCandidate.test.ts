/*
 * Runs importSkinCandidate on small packs built in memory, from file collection and scanning
 * through to the finished skins. A fake runner stands in for the picture work and returns fixed
 * measurements, so the expected sizes and offsets can be worked out by hand. Each test passes in
 * its own hash index, and importing twice with one index shows what is recognised again.
 */
import { expect, it, vi } from 'vitest'
import type {
  SkinImageOperations,
  SkinImageRunner,
  SquareImage,
} from '../images/skinImageOperations'
import type { LocalSkin } from '../localSkin'
import { PIECE_ASSET_NAMES } from '../skinAssets'
import { collectSkinFiles } from './collectSkinFiles'
import { exportFileName, exportSkinZip } from './exportSkinZip'
import { importSkinCandidate } from './importSkinCandidate'
import { scanSkinCandidates } from './scanSkinCandidates'
import type { SkinHashIndex } from './skinImport'

/**
 * 45 of 50 pixels is a fill of 0.9; with the grid width of 60 below, pieces come out 60 × 0.9 = 54
 * wide.
 */
const square: SquareImage = { blob: new Blob(['square']), trimmedSide: 45, originalSide: 50 }
const operations: Partial<SkinImageOperations> = {
  async processBoardImage(blob, { ini, template }) {
    // The result's text repeats the ini width and the template, so a test can read from the blob
    // which options the board was converted with.
    const text = await blob.text()
    const confidence = text.includes('unsure') ? 0.5 : 0.9
    return {
      blob: new Blob([`${text} ${ini?.PieceWidth} ${template}`]),
      params: { gridWidth: 60 },
      grid: { left: 0, right: 0, top: 0, bottom: 0 },
      confidence,
      gridSource: 'detected',
      composited: false,
      width: 1000,
      height: 1100,
      sourceWidth: 800,
      sourceHeight: 900,
    }
  },
  processSquareImage: async () => square,
  processSpriteSheet: async (_sheet, cells) => cells.map(({ asset }) => ({ ...square, asset })),
  // A disc 0.05 left of the middle has to be answered by an imageDx of +0.05.
  pieceDiscOfBlob: async () => ({ r: 0.4, dx: -0.05, dy: 0 }),
  async imageSize(blob) {
    // A picture whose text holds "broken" fails to decode, which is how the damaged pack below is
    // made.
    if ((await blob.text()).includes('broken')) throw new Error('图片解码失败')
    return { width: 1, height: 1 }
  },
}
const runner = {
  run: async (name: keyof SkinImageOperations, ...args: unknown[]) =>
    (operations[name] as (...given: unknown[]) => unknown)(...args),
} as unknown as SkinImageRunner

/** A sheet of pieces that are 20 pixels wide, with a second row for their opacity. */
function sheet(mark = 0): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(60)
  bytes.set([0x42, 0x4d])
  // A BMP header has its width at byte 18 and its height at byte 22, little-endian. 300 / 20 gives
  // 15 cells in a row, and 40 / 20 two rows; the negative height means that rows run from the top
  // down.
  new DataView(bytes.buffer).setInt32(18, 300, true)
  new DataView(bytes.buffer).setInt32(22, -40, true)
  bytes[59] = mark
  return bytes
}
const INI = 'PieceLeft=1\nPieceTop=1\nPieceWidth=20\nPieceHeight=20'

async function load(files: Record<string, BlobPart>, title = 'shop_Wood × Ivory') {
  const chosen = Object.entries(files).map(([name, content]) => new File([content], name))
  // Just the first candidate is kept, so the files given have to form a single pack.
  const [candidate] = await scanSkinCandidates(await collectSkinFiles(chosen, title))
  // The import is returned as a function so that a test can run it several times on the same
  // candidate, with an index of its choice.
  return (hashIndex: SkinHashIndex) => importSkinCandidate(candidate, runner, 'png', hashIndex)
}

interface PackCase {
  format: string
  files: Record<string, BlobPart>
  board: string
  pieces: string
  /** What the board picture was made with. */
  picture: string
  toSpin: boolean
}

const summarise = ({ meta }: LocalSkin) => [meta.type, meta.title, meta.assets.join(' ')]

// The default title gives "Wood" to the board and "Ivory" to the pieces. In the pxiangqi pack
// rk.png and wk.png both stand for wk, so one piece comes out. The qiyun mask serves as both
// selection and to, yet toSpin stays false.
it.each<PackCase>([
  {
    format: 'xqbridge',
    files: { 'Set.ini': INI, 'piece.bmp': sheet(), 'board.bmp': 'B' },
    board: 'board selection',
    pieces: PIECE_ASSET_NAMES.join(' '),
    picture: 'B 20 null',
    toSpin: false,
  },
  {
    format: 'pxiangqi',
    files: { 'board.png': 'B', 'mask.png': '', 'mask2.png': '', 'rk.png': 'K', 'wk.png': '' },
    board: 'board from to',
    pieces: 'wk',
    picture: 'B undefined null',
    toSpin: true,
  },
  {
    format: 'qiyun',
    files: { 'skin.txt': '', 'board.png': 'B', 'mask.png': '', 'wk.png': 'K', 'bk.png': '' },
    board: 'board selection to',
    pieces: 'wk bk',
    picture: 'B undefined qiyun',
    toSpin: false,
  },
])('makes a board and pieces of a pack: $format', async (pack) => {
  const run = await load(pack.files)
  const hashIndex: SkinHashIndex = new Map()
  const { created, reused, lowConfidence } = await run(hashIndex)
  expect(created.map(summarise)).toEqual([
    ['board', 'Wood', pack.board],
    ['piece', 'Ivory', pack.pieces],
  ])
  const [{ meta: board, files }, { meta: pieces }] = created
  expect(await files.get('board')?.text()).toBe(pack.picture)
  expect(board).toMatchObject({
    source: pack.format,
    toSpin: pack.toSpin,
    pairId: pieces.id,
    gridConfidence: 0.9,
    sourceSize: { width: 800, height: 900 },
  })
  // They fill nine tenths of their pictures, and stand left of the middle.
  expect(pieces).toMatchObject({ pairId: board.id, params: { pieceWidth: 54, imageDx: 0.05 } })
  expect([reused, lowConfidence]).toEqual([[], false])

  // The first run filled the index, so both halves are now found by their hashes and nothing is
  // created.
  expect(await run(hashIndex)).toMatchObject({ created: [], reused: [board, pieces] })
})

it('joins new pieces with a board that is there already', async () => {
  const hashIndex: SkinHashIndex = new Map()
  const first = await load({ 'board.png': 'unsure' })
  const { created, lowConfidence } = await first(hashIndex)
  expect(lowConfidence).toBe(true)

  const second = await load({ 'board.png': 'unsure', 'rk.png': 'K' })
  // The board picture is the same, so its hash is known and the pieces get the id of the stored
  // board. Confidence is reported for new boards alone, hence false here although the picture is
  // an unsure one.
  const result = await second(hashIndex)
  expect(result.lowConfidence).toBe(false)
  expect(result.reused).toEqual([created[0].meta])
  expect(result.created).toMatchObject([{ meta: { type: 'piece', pairId: created[0].meta.id } }])
})

// The picture names, params with the shadow, and author have to survive the round trip. The source
// doesn't: it turns from pxiangqi to custom.
it('gives a skin out as a pack of its own, and takes that in again', async () => {
  const shadow = { dx: 0.045, dy: 0.05, blur: 0.024, opacity: 0.5, baseScale: 1 }
  const made: LocalSkin['meta'] = {
    id: 'local-1',
    type: 'piece',
    title: 'My: pieces',
    author: 'Me',
    source: 'pxiangqi',
    ext: 'webp',
    assets: ['wk', 'orig-wk'],
    params: { pieceWidth: 50, shadow },
    createdAt: 1,
    updatedAt: 1,
  }
  const files = new Map([
    ['wk', new Blob(['shadowed'])],
    ['orig-wk', new Blob(['plain'])],
  ])
  expect(exportFileName(made)).toBe('My_pieces.piece.zip')
  const zip = await exportSkinZip(made, files)
  const run = await load({ 'any.zip': zip })
  const hashIndex: SkinHashIndex = new Map()
  const [{ meta, files: taken }] = (await run(hashIndex)).created
  const { title, author, type, ext, assets, params } = made
  expect(meta).toMatchObject({ title, author, type, ext, assets, params, source: 'custom' })
  expect(await taken.get('orig-wk')?.text()).toBe('plain')
  expect(await run(hashIndex)).toMatchObject({ created: [], reused: [meta] })
})

// Each reason is a part of the expected message. Replacing "20" changes the first match alone,
// PieceWidth, and 300 pixels can't be divided into cells of 21.
it.each([
  ['不是 BMP', { 'Set.ini': INI, 'piece.bmp': 'x' }],
  ['对不上', { 'Set.ini': INI.replace('20', '21'), 'piece.bmp': sheet() }],
  [
    '图片解码失败',
    { 'skin.json': '{"type":"piece","ext":"png","assets":["wk"]}', 'wk.png': 'broken' },
  ],
  ['都不在', { 'skin.json': '{"type":"piece","ext":"png","assets":["wk"]}' }],
  ['缺少 type', { 'skin.json': '{}' }],
])('refuses a damaged pack, and doesn’t remember it: %s', async (reason, files) => {
  const hashIndex: SkinHashIndex = new Map()
  const run = await load(files)
  await expect(run(hashIndex)).rejects.toThrow(reason)
  // An entry left behind here would make the next try return a skin that was never made.
  expect(hashIndex.size).toBe(0)
})

it('knows sources again where the page has no digest', async () => {
  // This crypto has no subtle, so the hash has to come from the fallback, whose keys begin with
  // "fnv".
  vi.stubGlobal('crypto', { randomUUID: () => 'x' })
  try {
    const hashIndex: SkinHashIndex = new Map()
    await (
      await load({ 'rk.png': 'K' })
    )(hashIndex)
    expect([...hashIndex.keys()]).toEqual([expect.stringMatching(/^fnv[\da-f]{16}$/)])
  } finally {
    // Without this, later tests would run with the stubbed crypto as well.
    vi.unstubAllGlobals()
  }
})
