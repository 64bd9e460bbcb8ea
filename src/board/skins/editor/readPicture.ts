import type { SkinImageWork } from '../images/skinImageOperations'
import { defaultPicture, makeEncodable } from './bakeShadow'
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
  // Without a network the default pictures may be out of reach.
  const disc =
    meta.type === 'piece' ? await discOfTwin(draft, asset, images).catch(() => null) : null
  const { blob } = await images.run('processSquareImage', file, ext, undefined, disc)
  return (current) => withPicture(encodable(current), asset, blob)
}

/** How large the same piece of the other side is in its picture, "bk" for "wk". The new one is to match it. */
async function discOfTwin(draft: SkinDraft, asset: string, images: SkinImageWork) {
  const twin = `${asset.startsWith('w') ? 'b' : 'w'}${asset.slice(1)}`
  const picture = draft.files.get(twin) ?? (await defaultPicture(twin, draft.meta.ext, images))
  return images.run('pieceDiscOfBlob', picture)
}
