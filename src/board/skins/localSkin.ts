import type { SkinPackFormat } from '@/core/archive/skinPackFormat'
import type { SkinParams, SkinType } from '@/services/skinRecord'

/** How every picture of a skin is stored. */
export type SkinExt = 'webp' | 'png'

/** A skin that the user brought or made: it lives on this device only. */
export interface LocalSkinMeta {
  /** Begins with "local-". */
  id: string
  type: SkinType
  title: string
  author: string
  /** The kind of pack it came in; "custom" for the application's own packs and for skins made here. */
  source: Exclude<SkinPackFormat, 'ours'> | 'custom'
  ext: SkinExt
  /** Names of the pictures that it has, in the order of its files. */
  assets: string[]
  params: SkinParams | null
  /** Milliseconds since the epoch. */
  createdAt: number
  updatedAt: number
  /** Boards made from a picture: how sure the search for their lines was, from 0 to 1. */
  gridConfidence?: number
  /** Tells a skin that is imported again. */
  sourceHash?: string
  /** Boards made from a picture: the picture's size. */
  sourceSize?: { width: number; height: number }
  /** Boards: the skin's own "to" picture turns as the mark of the last move. */
  toSpin?: boolean
  /** The skin of the other kind that came with it. */
  pairId?: string | null
}

/** The pictures of a skin by their names, without extension. */
export type SkinFiles = Map<string, Blob>

export interface LocalSkin {
  meta: LocalSkinMeta
  files: SkinFiles
}
