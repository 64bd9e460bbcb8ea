import type { SkinType } from '@/services/skinRecord'
import type { LocalSkinMeta, SkinExt } from '../localSkin'
import { newLocalSkinId } from '../localSkinRecord'

/** A skin as it begins, before anything is known of its pictures. */
export function newSkinMeta(
  type: SkinType,
  title: string,
  source: LocalSkinMeta['source'],
  ext: SkinExt,
  known: Partial<LocalSkinMeta> = {},
): LocalSkinMeta {
  const now = Date.now()
  return {
    id: newLocalSkinId(),
    type,
    title,
    author: '',
    source,
    ext,
    assets: [],
    params: null,
    createdAt: now,
    updatedAt: now,
    ...known,
  }
}
