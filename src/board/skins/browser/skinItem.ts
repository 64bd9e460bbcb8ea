import { GRID_CONFIDENCE_MIN } from '@/core/grid/detectBoardGrid'
import type { SkinDescriptor, SkinRecord } from '@/services/skinRecord'
import type { LocalSkinMeta } from '../localSkin'
import { localSkinDescriptor } from '../localSkinRecord'
import { DEFAULT_SKIN_EXT } from '../skinAssets'

/** A skin as the browser lists it and hands it on, wherever it comes from. */
export interface SkinItem extends Omit<SkinDescriptor, 'local' | 'toSpin'> {
  title: string
  local: boolean
  toSpin: boolean
}

export interface LocalSkinItem extends SkinItem {
  /** The lines of the board weren't found for certain. */
  needsCalibration: boolean
}

export function cloneSkin(skin: SkinRecord): SkinItem {
  const { name = '', title, text } = skin
  return {
    name,
    title: title || text || name,
    text: text || title || name,
    description: skin.description || '',
    author: skin.author || '',
    ext: skin.ext || DEFAULT_SKIN_EXT,
    params: skin.params ?? null,
    base: skin.base ?? null,
    assets: Array.isArray(skin.assets) ? skin.assets : null,
    local: Boolean(skin.local),
    toSpin: Boolean(skin.toSpin),
  }
}

/** Takes from a skin of the server what its list tells. */
export function normalizeSkin(skin: SkinRecord) {
  const { name = '', title = '', description = '', author = '', ext } = skin
  return {
    name,
    title,
    text: title,
    description,
    author,
    ext,
    params: skin.params ?? null,
    base: skin.base ?? null,
    assets: Array.isArray(skin.assets) ? skin.assets : null,
  } satisfies SkinRecord
}

export function localSkinItem(meta: LocalSkinMeta): LocalSkinItem {
  const { type, gridConfidence = 1 } = meta
  return {
    ...cloneSkin(localSkinDescriptor(meta)),
    needsCalibration: type === 'board' && gridConfidence < GRID_CONFIDENCE_MIN,
  }
}
