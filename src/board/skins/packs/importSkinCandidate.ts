/*
 * Turns a scanned candidate into stored-form skins and reports which were made and which were
 * known. A pack in the application's own format has its pictures checked and goes to
 * importOwnSkinPack; others are converted in two halves, board first, then pieces. Each half
 * hashes its sources and looks them up before any picture is converted. The new halves are then
 * linked by pairId and entered in the hash index that the caller shares between packs.
 */
import { SkinPackError } from '@/core/archive/skinPackError'
import { GRID_CONFIDENCE_MIN } from '@/core/grid/detectBoardGrid'
import { median, roundTo } from '@/core/numbers'
import type { SkinParams } from '@/services/skinRecord'
import { DEFAULT_BOARD_PARAMS } from '../../geometry'
import type { SkinImageRunner } from '../images/skinImageOperations'
import { pieceWidthFromRatio } from '../images/sizing'
import type { LocalSkinMeta, SkinExt, SkinFiles } from '../localSkin'
import { applyPlacementPatch, centringOffset } from '../piecePlacement'
import { hashSkinSources } from './hashSkinSources'
import { importOwnSkinPack } from './importOwnSkinPack'
import { newSkinMeta } from './newSkinMeta'
import { cutMarkers, readPieceSource } from './packPictures'
import { splitPackTitle } from './packTitle'
import {
  findOwnPicture,
  type ForeignPack,
  type OwnPack,
  readPackFile,
  type SkinCandidate,
} from './skinCandidate'
import { rememberSources, type SkinHashIndex, type SkinImport } from './skinImport'

interface Tools {
  runner: SkinImageRunner
  ext: SkinExt
  hashIndex: SkinHashIndex
}

/** One half of a pack; without files it was on the device already. */
interface ImportedHalf {
  meta: LocalSkinMeta
  files: SkinFiles | null
}

/** Makes skins of a pack: a board, pieces, or both. What was imported before isn't made again. */
export async function importSkinCandidate(
  candidate: SkinCandidate,
  runner: SkinImageRunner,
  ext: SkinExt,
  hashIndex: SkinHashIndex,
): Promise<SkinImport> {
  // The reason found while scanning becomes the error, before any file is read here.
  if (candidate.error !== null) throw new SkinPackError('bad-candidate', candidate.error)
  if (candidate.format === 'ours') {
    await checkPictures(candidate, runner)
    return importOwnSkinPack(candidate, hashIndex)
  }
  const tools = { runner, ext, hashIndex }
  const board = candidate.board ? await importBoard(candidate, tools) : null
  // Pieces are sized for the grid of their board, so the board has to be done first. A known board
  // gives its stored width; without a board, or with a width that is missing or 0, the default
  // counts.
  const spacing = board?.meta.params?.gridWidth || DEFAULT_BOARD_PARAMS.gridWidth
  const pieces = candidate.pieces ? await importPieces(candidate, spacing, tools) : null

  const halves = [
    { half: board, other: pieces },
    { half: pieces, other: board },
  ]
  // Only new halves get a pairId here. A known one is returned as it was, even when its new
  // partner points to it.
  const created = halves.flatMap(({ half, other }) => {
    if (!half?.files) return []
    const pair = other ? { pairId: other.meta.id } : {}
    return [{ meta: { ...half.meta, ...pair }, files: half.files }]
  })
  // This waits until both halves are done. If the pieces fail, the board isn't in the index
  // either, and a new try converts it again.
  rememberSources(created, hashIndex)
  return {
    created,
    reused: halves.flatMap(({ half }) => (half && !half.files ? [half.meta] : [])),
    lowConfidence: Boolean(board?.files && isUnsure(board.meta)),
  }
}

/**
 * A board without a recorded confidence counts as certain.
 */
function isUnsure({ gridConfidence = 1 }: LocalSkinMeta): boolean {
  return gridConfidence < GRID_CONFIDENCE_MIN
}

/** They are stored as they are, so nothing else would notice a damaged one. */
async function checkPictures(pack: OwnPack, runner: SkinImageRunner): Promise<void> {
  const { assets } = pack.skinJson
  const pictures = assets.flatMap((asset) => findOwnPicture(pack, asset) ?? [])
  // Some missing pictures are tolerated, but not all of them. An empty asset list passes this
  // check.
  if (assets.length > 0 && pictures.length === 0) {
    throw new SkinPackError('bad-candidate', 'skin.json 里的图片都不在')
  }
  // The size itself isn't used; what matters is that the call rejects when a picture can't be
  // decoded, which ends the import.
  for (const { read } of pictures) await runner.run('imageSize', await read())
}

async function importBoard(pack: ForeignPack, tools: Tools): Promise<ImportedHalf> {
  const { runner, ext, hashIndex } = tools
  const { format, map } = pack
  const picture = await readPackFile(pack, map.board)
  // The format is part of the hash because it decides how the picture is converted: the same
  // board.png in a qiyun pack is processed with a template, in a pxiangqi pack without one.
  const sourceHash = await hashSkinSources([
    new Uint8Array(await picture.arrayBuffer()),
    new TextEncoder().encode(format),
  ])
  const known = hashIndex.get(sourceHash)
  if (known) return { meta: known, files: null }

  const { blob, params, confidence, sourceWidth, sourceHeight } = await runner.run(
    'processBoardImage',
    picture,
    {
      ext,
      back: 'back' in map && map.back ? await readPackFile(pack, map.back) : null,
      ini: format === 'xqbridge' ? pack.ini : null,
      template: format === 'qiyun' ? 'qiyun' : null,
    },
  )
  // The board goes in first, so it also leads the asset list; the marks follow.
  const files: SkinFiles = new Map([['board', blob], ...(await cutMarkers(pack, tools))])
  const meta = newSkinMeta('board', splitPackTitle(pack.title).board, format, ext, {
    params,
    assets: [...files.keys()],
    gridConfidence: roundTo(confidence, 3),
    sourceHash,
    sourceSize: { width: sourceWidth, height: sourceHeight },
    // Other packs have one picture for all marks, which isn't made to turn.
    toSpin: format === 'pxiangqi' && files.has('to'),
  })
  return { meta, files }
}

async function importPieces(
  pack: ForeignPack,
  spacing: number,
  tools: Tools,
): Promise<ImportedHalf> {
  const { runner, ext, hashIndex } = tools
  // This reads the files but cuts nothing yet, so known pieces return below without any picture
  // work.
  const source = await readPieceSource(pack, tools)
  const sourceHash = await hashSkinSources(source.identity)
  const known = hashIndex.get(sourceHash)
  if (known) return { meta: known, files: null }

  const pictures = await source.cut()
  const files: SkinFiles = new Map(pictures.map(({ asset, blob }) => [asset, blob]))
  // The median keeps a single oddly trimmed piece from changing the size of the whole set. With 45
  // of 50 pixels filled and a spacing of 60, the width is 54.
  const filled = median(pictures.map(({ trimmedSide, originalSide }) => trimmedSide / originalSide))
  const meta = newSkinMeta('piece', splitPackTitle(pack.title).piece, pack.format, ext, {
    params: await centre({ pieceWidth: pieceWidthFromRatio(spacing, filled, 1) }, files, runner),
    assets: [...files.keys()],
    sourceHash,
  })
  return { meta, files }
}

/** Brings the round body of the kings, and so that of all pieces, onto their points. */
async function centre(
  params: SkinParams,
  files: SkinFiles,
  runner: SkinImageRunner,
): Promise<SkinParams> {
  const king = files.get('wk') ?? files.get('bk')
  // Centring is optional: without a king, or when measuring fails, there is no disc and the import
  // still goes on.
  const disc = king ? await runner.run('pieceDiscOfBlob', king).catch(() => null) : null
  const offset = centringOffset(disc)
  return offset ? applyPlacementPatch(params, offset) : params
}
