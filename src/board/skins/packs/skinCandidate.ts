import type { ArchiveEntry } from '@/core/archive/openArchive'
import { baseName } from '@/core/archive/paths'
import type { SkinPackFormat } from '@/core/archive/skinPackFormat'
import type { PxiangqiFiles, QiyunFiles, XqbridgeFiles } from './packFiles'
import type { SetIni } from './setIni'
import type { SkinJson } from './skinJson'

interface Folder {
  key: string
  title: string
  /** By their paths. */
  files: ReadonlyMap<string, ArchiveEntry>
}

interface ReadableFolder extends Folder {
  /** Whether it holds a board, and whether pieces. */
  board: boolean
  pieces: boolean
  error: null
}

export interface OwnPack extends ReadableFolder {
  format: 'ours'
  skinJson: SkinJson
}

export interface XqbridgePack extends ReadableFolder {
  format: 'xqbridge'
  map: XqbridgeFiles
  ini: SetIni
}

export interface PxiangqiPack extends ReadableFolder {
  format: 'pxiangqi'
  map: PxiangqiFiles
}

export interface QiyunPack extends ReadableFolder {
  format: 'qiyun'
  map: QiyunFiles
}

/** A pack of another program: its pictures are cut and scaled before they are a skin. */
export type ForeignPack = XqbridgePack | PxiangqiPack | QiyunPack

interface UnreadablePack extends Folder {
  /** Null for an archive that didn't open: nobody knows what it holds. */
  format: SkinPackFormat | null
  board: false
  pieces: false
  error: string
}

/** A folder that looks like a skin. */
export type SkinCandidate = OwnPack | ForeignPack | UnreadablePack

export function unreadableArchive(
  { name, webkitRelativePath }: File,
  cause: unknown,
): SkinCandidate {
  const folder = { key: webkitRelativePath || name, title: name, files: new Map() }
  return { ...folder, format: null, board: false, pieces: false, error: String(cause) }
}

export async function readPackFile({ files }: Folder, path: string | null): Promise<Blob> {
  const file = path === null ? undefined : files.get(path)
  if (!file) throw new Error(`The pack has no file ${path}`)
  return file.read()
}

export async function readPackBytes(pack: Folder, path: string | null) {
  return new Uint8Array(await (await readPackFile(pack, path)).arrayBuffer())
}

/** The application's own pack names its pictures as the skin does. */
export function findOwnPicture({ files, skinJson }: OwnPack, asset: string): ArchiveEntry | null {
  const name = `${asset}.${skinJson.ext}`
  for (const [path, file] of files) if (baseName(path).toLowerCase() === name) return file
  return null
}
