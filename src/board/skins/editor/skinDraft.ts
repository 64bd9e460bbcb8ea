import { translate } from '@/locales'
import type { SkinParams, SkinType } from '@/services/skinRecord'
import { DEFAULT_BOARD_PARAMS } from '../../geometry'
import type { LocalSkin, LocalSkinMeta, SkinExt } from '../localSkin'
import { newSkinMeta } from '../packs/newSkinMeta'
import { type ShadowLook, normalizeShadow, stripShadow, unshadowedAssetName } from '../pieceShadow'
import { PIECE_ASSET_NAMES } from '../skinAssets'

/**
 * A skin while it is edited. Its pictures and measures are those without a shadow, which is painted
 * only when the skin is stored. A change makes a new draft, so two are the same when nothing changed.
 */
export interface SkinDraft {
  readonly meta: Readonly<LocalSkinMeta>
  readonly files: ReadonlyMap<string, Blob>
  /** Pieces only. */
  readonly shadow: ShadowLook | null
  /** Pictures that have been painted with this shadow already, by those without. */
  readonly shadowed: ReadonlyMap<Blob, Blob>
}

const { offsetX, offsetY, gridWidth, gridHeight, pieceScale, pieceWidth } = DEFAULT_BOARD_PARAMS
/** They suit the board picture that stands in for a missing one. */
export const NEW_BOARD_PARAMS = { offsetX, offsetY, gridWidth, gridHeight, pieceScale }

const NEW_TITLE_KEYS = { board: 'localSkin.newBoardTitle', piece: 'localSkin.newPieceTitle' }

export const newSkinTitle = (type: SkinType) => translate(NEW_TITLE_KEYS[type])

/** A skin without a name has that of a new one. */
export const shownTitle = ({ title, type }: LocalSkinMeta) => title.trim() || newSkinTitle(type)

export function newDraft(type: SkinType, ext: SkinExt): SkinDraft {
  const params = type === 'board' ? { ...NEW_BOARD_PARAMS } : { pieceWidth }
  const meta = newSkinMeta(type, newSkinTitle(type), 'custom', ext, { params })
  return { meta, files: new Map(), shadow: null, shadowed: new Map() }
}

export function draftOf({ meta, files }: LocalSkin): SkinDraft {
  if (meta.type === 'board') return { meta, files, shadow: null, shadowed: new Map() }

  const plainFiles = new Map(files)
  const shadowed = new Map<Blob, Blob>()
  for (const asset of PIECE_ASSET_NAMES) {
    const picture = files.get(asset)
    const plain = files.get(unshadowedAssetName(asset)) ?? picture
    plainFiles.delete(unshadowedAssetName(asset))
    if (!plain) continue
    plainFiles.set(asset, plain)
    if (picture) shadowed.set(plain, picture)
  }
  return {
    meta: { ...meta, params: stripShadow(meta.params) ?? null },
    files: plainFiles,
    shadow: normalizeShadow(meta.params?.shadow),
    shadowed,
  }
}

export function withMeta(draft: SkinDraft, changed: Partial<LocalSkinMeta>): SkinDraft {
  return { ...draft, meta: { ...draft.meta, ...changed } }
}

export function withParams(draft: SkinDraft, changed: SkinParams): SkinDraft {
  return withMeta(draft, { params: { ...draft.meta.params, ...changed } })
}

export function withShadow(draft: SkinDraft, shadow: ShadowLook | null): SkinDraft {
  return { ...draft, shadow, shadowed: new Map() }
}

/**
 * Without a picture the default one shows. The skin is no longer what it was imported from, which can be imported
 * again beside it.
 */
export function withPicture(draft: SkinDraft, asset: string, picture: Blob | null): SkinDraft {
  const files = new Map(draft.files)
  if (picture) files.set(asset, picture)
  else files.delete(asset)
  return { ...withMeta(draft, { sourceHash: undefined }), files }
}
