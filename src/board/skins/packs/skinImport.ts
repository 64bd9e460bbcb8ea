import type { LocalSkin, LocalSkinMeta } from '../localSkin'

/** The skins of this device by the hashes of what they were made of. */
export type SkinHashIndex = Map<string, LocalSkinMeta>

/** What became of a pack. */
export interface SkinImport {
  created: LocalSkin[]
  /** These were on the device already. */
  reused: LocalSkinMeta[]
  /** The lines of the board weren't found for certain. */
  lowConfidence: boolean
}

/** From now on, the same sources lead to these skins. */
export function rememberSources(created: readonly LocalSkin[], hashIndex: SkinHashIndex): void {
  for (const { meta } of created) if (meta.sourceHash) hashIndex.set(meta.sourceHash, meta)
}
