/*
 * Finds the skins in a flat list of files. The files are grouped by folder, the paths of a group
 * decide its format, and `readPack` builds a candidate that tells whether the folder holds a
 * board, pieces or both. Folders are read one after the other, and a failure in one becomes an
 * entry with an error text while the scan goes on. Only the text descriptions are opened here;
 * pictures are merely located by their paths.
 */
import { decodeText } from '@/core/decodeText'
import type { ArchiveEntry } from '@/core/archive/openArchive'
import { baseName, groupFilesByDir } from '@/core/archive/paths'
import { detectSkinPackFormat, type SkinPackFormat } from '@/core/archive/skinPackFormat'
import { errorMessage } from '@/core/errorMessage'
import { isJsonObject } from '@/core/records/jsonValue'
import { unshadowedAssetName } from '../pieceShadow'
import { BOARD_ASSET_NAMES, PIECE_ASSET_NAMES } from '../skinAssets'
import { pxiangqiAssetMap, qiyunAssetMap, xqbridgeFiles } from './packFiles'
import { folderTitle } from './packTitle'
import { parseSetIni } from './setIni'
import { readPackBytes, type SkinCandidate } from './skinCandidate'
import { type SkinJson, validateSkinJson } from './skinJson'

/**
 * Both names of a picture are allowed, the plain one and the one with the `orig-` prefix; a name
 * missing here would be dropped from the pack's list of assets.
 */
const PIECE_PACK_ASSETS = [...PIECE_ASSET_NAMES, ...PIECE_ASSET_NAMES.map(unshadowedAssetName)]

/** The skins among the files, each in a folder of its own. One that can't be read is listed with the reason. */
export async function scanSkinCandidates(
  entries: readonly ArchiveEntry[],
): Promise<SkinCandidate[]> {
  const candidates: SkinCandidate[] = []
  for (const { dir, files } of groupFilesByDir(entries)) {
    const format = detectSkinPackFormat(files.map(({ path }) => path))
    if (!format) continue

    const title = folderTitle(dir)
    // Picking and previews go by `key`, so files without a folder fall back on the title.
    const folder = {
      key: dir || title,
      title,
      files: new Map(files.map((file) => [file.path, file])),
    }
    try {
      const candidate = await readPack(folder, format)
      // A format can be recognised by paths that lead to neither a board nor pieces; such a folder
      // is left out without an error.
      if (candidate.board || candidate.pieces) candidates.push(candidate)
    } catch (cause) {
      const error = errorMessage(cause)
      candidates.push({ ...folder, format, board: false, pieces: false, error })
    }
  }
  return candidates
}

async function readPack(
  folder: Pick<SkinCandidate, 'key' | 'title' | 'files'>,
  format: SkinPackFormat,
): Promise<SkinCandidate> {
  const paths = [...folder.files.keys()]
  switch (format) {
    case 'ours': {
      // With no such file the path is null, `readPackBytes` throws, and the folder is listed as
      // unreadable.
      const path = paths.find((file) => baseName(file).toLowerCase() === 'skin.json') ?? null
      const skinJson = readSkinJson(decodeText(await readPackBytes(folder, path)))
      const title = skinJson.title || folder.title
      const board = skinJson.type === 'board'
      return { ...folder, format, title, board, pieces: !board, error: null, skinJson }
    }
    case 'xqbridge': {
      const map = xqbridgeFiles(paths)
      // Throws when a piece position is missing or a piece size isn't positive, so the folder
      // counts as unreadable even if its board picture is there.
      const ini = parseSetIni(decodeText(await readPackBytes(folder, map.ini)))
      return { ...folder, format, board: map.board !== null, pieces: true, error: null, map, ini }
    }
    case 'pxiangqi': {
      const map = pxiangqiAssetMap(paths)
      return { ...folder, format, ...contentsOf(map), error: null, map }
    }
    case 'qiyun': {
      const map = qiyunAssetMap(paths)
      return { ...folder, format, ...contentsOf(map), error: null, map }
    }
  }
}

function contentsOf({ board, pieces }: { board: string | null; pieces: object }) {
  return { board: board !== null, pieces: Object.keys(pieces).length > 0 }
}

function readSkinJson(text: string): SkinJson {
  const json: unknown = JSON.parse(text)
  // The type has to be looked at before the validation, since it decides which asset names are
  // allowed. Any other type gets the board names here and is then refused by `validateSkinJson`.
  const isPieces = isJsonObject(json) && json.type === 'piece'
  return validateSkinJson(json, isPieces ? PIECE_PACK_ASSETS : BOARD_ASSET_NAMES)
}
