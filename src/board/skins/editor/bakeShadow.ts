/*
 * Turns an edited draft into the skin that is stored. `finishSkin` first has the shadow painted
 * into the pieces, then lists the assets and fills in title and date from the result. A skin's
 * pictures all share the format in `meta.ext`, so any change of format has to come before the
 * painting.
 */
import { storedExt } from '../images/storedExt'
import type { SkinImageWork } from '../images/skinImageOperations'
import type { LocalSkin, SkinExt } from '../localSkin'
import { applyShadowToParams, unshadowedAssetName } from '../pieceShadow'
import {
  FALLBACK_SKIN_BASE,
  FALLBACK_SKIN_EXT,
  PIECE_ASSET_NAMES,
  skinAssetUrl,
} from '../skinAssets'
import { type SkinDraft, shownTitle, withMeta } from './skinDraft'

/** The skin as it is stored and handed out: its shadow is in its pictures. */
export async function finishSkin(draft: SkinDraft, images: SkinImageWork): Promise<LocalSkin> {
  const { meta, files } = await bakeShadow(draft, images)
  // The assets are listed after baking, so that the pictures without a shadow are among them. A
  // creation date that is already set stays.
  const finished = {
    ...meta,
    title: shownTitle(meta),
    assets: [...files.keys()],
    createdAt: meta.createdAt || Date.now(),
  }
  return { meta: finished, files: new Map(files) }
}

/** Paints the shadow into every piece, the default ones too, and keeps the pictures without it beside them. */
async function bakeShadow(draft: SkinDraft, images: SkinImageWork): Promise<SkinDraft> {
  const { shadow } = draft
  if (!shadow) return draft

  // When every piece has its painted picture already, nothing is left to encode, so the look at
  // what the browser can write is skipped.
  const isPainted = PIECE_ASSET_NAMES.every((asset) => {
    const plain = draft.files.get(asset)
    return plain && draft.shadowed.has(plain)
  })
  const encodable = isPainted ? draft : await makeEncodable(draft, images)
  const { ext, params } = encodable.meta
  const pictures = await Promise.all(
    PIECE_ASSET_NAMES.map(async (asset) => {
      const plain = encodable.files.get(asset) ?? (await defaultPicture(asset, ext, images))
      // A painted picture that is known is used again. If one painting fails, `Promise.all`
      // rejects and no half-painted skin comes out.
      const shadowed =
        encodable.shadowed.get(plain) ??
        (await images.run('addPieceShadow', plain, shadow, ext)).blob
      return [
        [asset, shadowed],
        [unshadowedAssetName(asset), plain],
      ] as const
    }),
  )
  return {
    ...withMeta(encodable, { params: applyShadowToParams(params, shadow) }),
    files: new Map([...encodable.files, ...pictures.flat()]),
  }
}

/** A skin has one format. Where the browser can't write it, all pictures change to one that it can. */
export async function makeEncodable(draft: SkinDraft, images: SkinImageWork): Promise<SkinDraft> {
  if (draft.meta.ext === 'png' || (await storedExt(images)) === 'webp') return draft
  const files = await Promise.all(
    Array.from(
      draft.files,
      async ([asset, file]) => [asset, await images.run('reencode', file, 'png')] as const,
    ),
  )
  // `shadowed` is keyed by the old blobs and holds pictures in the old format, so it starts empty
  // and the shadow is painted anew.
  return { ...withMeta(draft, { ext: 'png' }), files: new Map(files), shadowed: new Map() }
}

export async function defaultPicture(
  asset: string,
  ext: SkinExt,
  images: SkinImageWork,
): Promise<Blob> {
  const url = skinAssetUrl(FALLBACK_SKIN_BASE, asset, FALLBACK_SKIN_EXT)
  const reply = await fetch(url)
  if (!reply.ok) throw new Error(`${url}: ${reply.status}`)
  const picture = await reply.blob()
  return ext === FALLBACK_SKIN_EXT ? picture : images.run('reencode', picture, ext)
}
