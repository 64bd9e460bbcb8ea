import type { SkinType } from '@/services/skinRecord'
import type { SkinImageRunner } from '../images/skinImageOperations'
import { storedExt } from '../images/storedExt'
import type { LocalSkinMeta } from '../localSkin'
import { useLocalSkinsStore } from '../localSkins'
import { type SkinDraft, draftOf, newDraft } from './skinDraft'

/** Stands in the address for a skin that is yet to be made. */
const NEW_SKIN_ID = 'new'

export interface OpenedSkin {
  draft: SkinDraft
  /** It isn't on the device yet. */
  isNew: boolean
}

/** Answers "missing" for a skin that isn't on the device, and "unreadable" for one without its pictures. */
export async function openSkin(
  id: string,
  newType: SkinType,
  runner: SkinImageRunner,
): Promise<OpenedSkin | 'missing' | 'unreadable'> {
  const skins = useLocalSkinsStore()
  await skins.start()
  if (id === NEW_SKIN_ID) {
    return { draft: newDraft(newType, await storedExt(runner)), isNew: true }
  }
  const meta = skins.byId(id)
  if (!meta) return 'missing'
  try {
    const draft = await readSkin(meta)
    if (!draft) return 'unreadable'
    if (meta.pairId) await skins.prepareAll([meta.pairId])
    return { draft, isNew: false }
  } catch (error) {
    console.warn('[skins] 读取本地皮肤失败', error)
    return 'unreadable'
  }
}

/** Null for a skin without its pictures: saving it would erase those that are only out of reach. */
export async function readSkin(meta: LocalSkinMeta): Promise<SkinDraft | null> {
  const files = await useLocalSkinsStore().readFiles(meta)
  return files.size === 0 && meta.assets.length > 0 ? null : draftOf({ meta, files })
}
