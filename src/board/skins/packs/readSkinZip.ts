/*
 * Lists the files of a zip without unpacking them all: the directory at the end is read first, and
 * each entry gets a read function that fetches its bytes on demand. Inner archives are the
 * exception, as they have to be unpacked to be listed. All paths start with the archive's title,
 * and limitSkinFiles has the last word on the list.
 */
import type { ArchiveEntry } from '@/core/archive/openArchive'
import { baseName, dirName, fileExtension, isJunkPath } from '@/core/archive/paths'
import { SkinPackError } from '@/core/archive/skinPackError'
import { typedBlob } from '@/core/archive/typedBlob'
import {
  ZIP_LOCAL_SIZE,
  type ZipEntry,
  findZipEndRecord,
  hasZipEnd,
  inflateZipEntry,
  listZipEntries,
  readZipCentralDirectory,
  readZipEntry,
  startsLikeZip,
  zipLocalHeaderSize,
} from '@/core/archive/zip'
import { type ZipSource, readZipTail, zipSourceOf } from '@/core/archive/zipFiles'
import { SKIN_FILES_MAX, limitSkinFiles } from './skinFilesLimit'

/** Unpacked. */
const SKIN_ZIP_ENTRY_MAX = 48 * 1024 * 1024

/** Lists a zip archive and the archives in it, one level deep. Its files are unpacked when they are read. */
export async function readSkinZip(file: File, name = file.name): Promise<ArchiveEntry[]> {
  const source = zipSourceOf(file)
  const root = zipTitle(name)
  const files: ArchiveEntry[] = []
  for (const entry of await listEntries(source)) {
    const path = entry.name
    const unpack = () => unpackEntry(source, entry)
    if (fileExtension(path) !== 'zip') {
      const read = async () => typedBlob(await unpack(), path)
      // For mine.zip, the entry a/board.png gets the path mine/a/board.png.
      files.push({ path: `${root}/${path}`, size: entry.size, read })
    } else if (files.length <= SKIN_FILES_MAX) {
      files.push(...(await listNestedZip(root, path, unpack)))
    }
  }
  return limitSkinFiles(files)
}

async function listEntries(source: ZipSource): Promise<ZipEntry[]> {
  const tail = await readZipTail(source)
  // Its directory comes last, and is what a broken download lacks.
  if (!hasZipEnd(tail) && startsLikeZip(await source.read(0, ZIP_LOCAL_SIZE))) {
    throw new SkinPackError('bad-zip', '压缩包不完整')
  }
  const { count, cdOffset, cdSize } = findZipEndRecord(tail)
  const directory = await source.read(cdOffset, cdOffset + cdSize)
  return readZipCentralDirectory(directory, count).filter(isWanted)
}

async function unpackEntry(source: ZipSource, entry: ZipEntry): Promise<Uint8Array<ArrayBuffer>> {
  // The size comes from the directory, so an oversized entry is refused before its data is read.
  // Inner archives pass through here as well.
  if (entry.size > SKIN_ZIP_ENTRY_MAX) throw new SkinPackError('too-large', '文件太大')
  const header = await source.read(entry.offset, entry.offset + ZIP_LOCAL_SIZE)
  // The name and extra field in the local header may differ in length from those in the directory,
  // so the start of the data has to be taken from the header itself.
  const start = entry.offset + zipLocalHeaderSize(header)
  return inflateZipEntry(await source.read(start, start + entry.compressedSize), entry)
}

/** An inner archive that can't be read doesn't keep the others from being imported. */
async function listNestedZip(
  root: string,
  path: string,
  unpack: () => Promise<Uint8Array<ArrayBuffer>>,
): Promise<ArchiveEntry[]> {
  try {
    const bytes = await unpack()
    // sets/b.zip in mine.zip becomes mine/sets/b; the filter drops the empty part when the archive
    // lies at the top.
    const folder = [root, dirName(path), zipTitle(path)].filter(Boolean).join('/')
    return listZipEntries(bytes)
      .filter(isWanted)
      .map((entry) => ({
        path: `${folder}/${entry.name}`,
        size: entry.size,
        // These readers hold on to the unpacked inner archive for as long as they are kept.
        read: async () => typedBlob(readZipEntry(bytes, entry), entry.name),
      }))
  } catch (error) {
    console.warn('[skins] 嵌套压缩包读不了', path, error)
    return []
  }
}

function isWanted({ directory, name }: ZipEntry): boolean {
  return !directory && !isJunkPath(name)
}

function zipTitle(path: string): string {
  return baseName(path).replace(/\.zip$/i, '') || 'skin'
}
