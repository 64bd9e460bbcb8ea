/*
 * Cuts the board marks and pieces of foreign packs into square pictures with asset names. An
 * xqbridge pack has them all in one sheet, which is split into cells by its ini; the other formats
 * have a file for each, and these are squared singly. Pieces come in two steps, so that a caller
 * can compare their identity first and call cut only for new ones.
 */
import { SkinPackError } from '@/core/archive/skinPackError'
import type { SkinImageRunner, SquareImage } from '../images/skinImageOperations'
import type { SkinExt } from '../localSkin'
import { type ForeignPack, readPackFile, type XqbridgePack } from './skinCandidate'
import { bmpSize, spriteCells } from './spriteSheet'

/** How the pictures of other programs become those of a skin. */

interface Tools {
  runner: SkinImageRunner
  ext: SkinExt
}

interface NamedPicture extends SquareImage {
  asset: string
}

interface PieceSource {
  /** What tells the pieces from others. */
  identity: Uint8Array<ArrayBuffer>[]
  /**
   * Does the costly work, and works on the pictures already read for the identity.
   */
  cut: () => Promise<NamedPicture[]>
}

/** The marks that a pack brings along for its board. */
export async function cutMarkers(pack: ForeignPack, tools: Tools): Promise<[string, Blob][]> {
  // A missing mark gives an empty list. One picture can serve several assets, which then share the
  // same blob: the qiyun mask becomes both selection and to.
  const cut = async (path: string | null, ...assets: string[]): Promise<[string, Blob][]> => {
    if (path === null) return []
    const { blob } = await cutSquare(await readPackFile(pack, path), tools)
    return assets.map((asset) => [asset, blob])
  }
  switch (pack.format) {
    case 'xqbridge': {
      const sheet = await readPackFile(pack, pack.map.sheet)
      const marks = await cutSheet(pack, sheet, tools, (asset) => asset === 'selection')
      return marks.map(({ asset, blob }) => [asset, blob])
    }
    case 'pxiangqi':
      return [...(await cut(pack.map.from, 'from')), ...(await cut(pack.map.to, 'to'))]
    case 'qiyun':
      return cut(pack.map.mask, 'selection', 'to')
  }
}

export async function readPieceSource(pack: ForeignPack, tools: Tools): Promise<PieceSource> {
  if (pack.format === 'xqbridge') {
    const { PieceWidth, PieceHeight } = pack.ini
    const sheet = await readPackFile(pack, pack.map.sheet)
    // The cell size belongs to the identity, since the same sheet cut at another size gives other
    // pieces.
    return {
      identity: [await bytesOf(sheet), utf8(JSON.stringify([PieceWidth, PieceHeight]))],
      cut: () => cutSheet(pack, sheet, tools, (asset) => asset !== 'selection'),
    }
  }
  const pictures = await Promise.all(
    Object.entries(pack.map.pieces).map(async ([asset, path]) => ({
      asset,
      picture: await readPackFile(pack, path),
    })),
  )
  // Hashing the names as well tells apart packs that hold the same pictures for different pieces.
  const names = pictures.map(({ asset }) => asset).join(',')
  return {
    identity: [
      ...(await Promise.all(pictures.map(({ picture }) => bytesOf(picture)))),
      utf8(names),
    ],
    async cut() {
      const pieces: NamedPicture[] = []
      for (const { asset, picture } of pictures) {
        pieces.push({ asset, ...(await cutSquare(picture, tools)) })
      }
      return pieces
    },
  }
}

function cutSquare(picture: Blob, { runner, ext }: Tools): Promise<SquareImage> {
  return runner.run('processSquareImage', picture, ext)
}

async function cutSheet(
  { ini }: XqbridgePack,
  sheet: Blob,
  { runner, ext }: Tools,
  isWanted: (asset: string) => boolean,
): Promise<NamedPicture[]> {
  // The cells are worked out from the size in the BMP header, so a sheet without a readable one is
  // refused before the runner sees it.
  const size = bmpSize(await bytesOf(sheet))
  if (!size) throw new SkinPackError('bad-sprite', 'piece.bmp 不是 BMP')
  const cells = spriteCells(ini, size.width, size.height).filter(({ asset }) => isWanted(asset))
  return runner.run('processSpriteSheet', sheet, cells, ext)
}

async function bytesOf(file: Blob): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await file.arrayBuffer())
}

function utf8(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text)
}
