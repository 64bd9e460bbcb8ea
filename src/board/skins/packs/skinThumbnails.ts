/*
 * Makes small previews of a pack's board and of its two kings. `findSubjects` first turns the
 * pack's format into subjects, each a way to read a picture together with the options for drawing
 * it, and `skinThumbnails` then has the runner draw them one after the other. A picture that can't
 * be read or drawn is null on its own, but a failure while the subjects are being found rejects
 * the whole call.
 */
import type { ArchiveEntry } from '@/core/archive/openArchive'
import type { SkinImageRunner, ThumbnailOptions } from '../images/skinImageOperations'
import {
  findOwnPicture,
  readPackFile,
  type ForeignPack,
  type OwnPack,
  type SkinCandidate,
  type XqbridgePack,
} from './skinCandidate'
import { bmpSize, spriteCells } from './spriteSheet'

/** Small pictures of a pack's board and of its two kings; null for what it lacks. */
export type SkinThumbnails = Record<'board' | 'red' | 'black', Blob | null>

/** A picture, or a part of one, that a thumbnail is made of. */
interface Subject extends ThumbnailOptions {
  read: () => Promise<Blob>
}
type Subjects = Record<keyof SkinThumbnails, Subject | null>

const BOARD_SIDE = 160
const PIECE_SIDE = 64
const BMP_HEADER_SIZE = 30

export async function skinThumbnails(
  candidate: SkinCandidate,
  runner: SkinImageRunner,
): Promise<SkinThumbnails> {
  // This also narrows the type: past it the candidate is a readable pack, which `findSubjects`
  // requires.
  if (candidate.error !== null) return { board: null, red: null, black: null }

  const draw = async (subject: Subject | null) => {
    if (!subject) return null
    // The runner gets the options without the reading function, which is called here inside the
    // `try` so that a failed read costs this picture only.
    const { read, ...options } = subject
    try {
      return await runner.run('makeThumbnail', await read(), options)
    } catch {
      return null
    }
  }
  const { board, red, black } = await findSubjects(candidate)
  return { board: await draw(board), red: await draw(red), black: await draw(black) }
}

async function findSubjects(pack: OwnPack | ForeignPack): Promise<Subjects> {
  switch (pack.format) {
    case 'ours': {
      const find = (asset: string) => findOwnPicture(pack, asset)
      // A pack of this format holds either a board or pieces, so the other side is null.
      return pack.board
        ? wholePictures(find('board'), null, null)
        : wholePictures(null, find('wk'), find('bk'))
    }
    case 'xqbridge':
      // The order counts: the kings from `findKings` replace the nulls that `wholePictures` puts
      // in their places.
      return {
        ...wholePictures(findFile(pack, pack.map.board), null, null),
        ...(await findKings(pack)),
      }
    default: {
      const { board, pieces } = pack.map
      return wholePictures(
        findFile(pack, board),
        findFile(pack, pieces.wk),
        findFile(pack, pieces.bk),
      )
    }
  }
}

function findFile({ files }: ForeignPack, path: string | null | undefined): ArchiveEntry | null {
  return (path && files.get(path)) || null
}

function wholePictures(
  board: ArchiveEntry | null,
  red: ArchiveEntry | null,
  black: ArchiveEntry | null,
): Subjects {
  return {
    board: board && { read: board.read, max: BOARD_SIDE },
    red: red && { read: red.read, max: PIECE_SIDE },
    black: black && { read: black.read, max: PIECE_SIDE },
  }
}

/** A sheet that is too small for its pieces throws. */
async function findKings(pack: XqbridgePack): Promise<Pick<Subjects, 'red' | 'black'>> {
  const sheet = await readPackFile(pack, pack.map.sheet)
  // The size stands within the first 26 bytes of the file, so the whole sheet needn't be loaded
  // for it.
  const size = bmpSize(new Uint8Array(await sheet.slice(0, BMP_HEADER_SIZE).arrayBuffer()))
  // A sheet that isn't a BMP gives no cells, and both kings are null.
  const cells = size ? spriteCells(pack.ini, size.width, size.height) : []
  const find = (asset: string): Subject | null => {
    const cell = cells.find((each) => each.asset === asset)
    // Both kings are cut from the blob that was read above, so `read` just hands it out again.
    return cell ? { read: async () => sheet, max: PIECE_SIDE, crop: cell, mask: cell.mask } : null
  }
  return { red: find('wk'), black: find('bk') }
}
