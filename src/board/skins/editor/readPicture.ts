import type { SkinImageWork } from '../images/skinImageOperations'
import { makeEncodable } from './bakeShadow'
import { withBoardPicture } from './boardDraft'
import { type SkinDraft, withMeta, withPicture } from './skinDraft'

/** Makes a picture of the skin from the user's file. Answers the change, since the draft may have moved on meanwhile. */
export async function readPicture(
  draft: SkinDraft,
  asset: string,
  file: File,
  images: SkinImageWork,
): Promise<(current: SkinDraft) => SkinDraft> {
  const { files, shadowed, meta } = await makeEncodable(draft, images)
  const { ext } = meta
  const encodable = (current: SkinDraft) => ({ ...withMeta(current, { ext }), files, shadowed })
  if (asset === 'board') {
    const board = await images.run('processBoardImage', file, { ext })
    return (current) => withBoardPicture(encodable(current), board)
  }
  const { blob } = await images.run('processSquareImage', file, ext)
  return (current) => withPicture(encodable(current), asset, blob)
}
