import { platform } from '@/services/platform'
import {
  DEFAULT_BOARD_SKIN_BASE,
  DEFAULT_PIECE_SKIN_BASE,
  type SkinDescriptor,
  type SkinRecord,
  type SkinType,
  isLocalSkinBase,
} from '@/services/skinRecord'

/** Holds a picture of every name, for skins that lack one and for pictures that don't load. */
export const FALLBACK_SKIN_BASE = '/skins/default-v3/'
export const DEFAULT_SKIN_EXT = 'webp'
export const FALLBACK_SKIN_EXT = 'png'

export const BOARD_ASSET_NAMES = [
  'board',
  'board_plain',
  'selection',
  'path_go',
  'path_eat',
  'red_first',
  'black_first',
  'from',
  'to',
] as const
export type BoardAssetName = (typeof BOARD_ASSET_NAMES)[number]

export const PIECE_ASSET_NAMES = [
  'wr',
  'wn',
  'wb',
  'wa',
  'wk',
  'wc',
  'wp',
  'br',
  'bn',
  'bb',
  'ba',
  'bk',
  'bc',
  'bp',
] as const
export type PieceAssetName = (typeof PIECE_ASSET_NAMES)[number]

type SkinSource = Partial<Pick<SkinDescriptor, 'name' | 'base'>> | null | undefined

/** Folder of a skin's pictures, with a slash at its end. */
export function skinBaseUrl(type: SkinType, skin: SkinSource): string {
  if (skin?.base) return withSlash(skin.base)

  const name = skin?.name || 'default'
  if (name !== 'default') return `/skins/${type}/${name}/`
  return type === 'board' ? DEFAULT_BOARD_SKIN_BASE : DEFAULT_PIECE_SKIN_BASE
}

/** A picture of a skin on this device that isn't ready yet gives way to the fallback skin's. */
export function skinAssetUrl(
  base: string,
  assetName: string,
  ext: string | null = DEFAULT_SKIN_EXT,
): string {
  const url = `${withSlash(base)}${assetName}.${ext || DEFAULT_SKIN_EXT}`
  return platform.resolveAssetUrl(url) ?? `${FALLBACK_SKIN_BASE}${assetName}.${FALLBACK_SKIN_EXT}`
}

export function fallbackSkinAssetUrl(assetName: string): string {
  return skinAssetUrl(FALLBACK_SKIN_BASE, assetName, DEFAULT_SKIN_EXT)
}

/** Board pictures that a skin provides; the others come from the fallback skin. */
export function boardSkinAssets(
  skin: (SkinSource & Partial<Pick<SkinDescriptor, 'assets'>>) | null | undefined,
): ReadonlySet<string> {
  if (Array.isArray(skin?.assets)) return new Set(skin.assets)
  return new Set(isBuiltInBoard(skin) ? BOARD_ASSET_NAMES : ['board'])
}

function isBuiltInBoard(skin: SkinSource): boolean {
  if (!skin?.name || skin.name === 'default') return true
  return withSlash(skin.base ?? '') === DEFAULT_BOARD_SKIN_BASE
}

/** The id of a skin that lives on this device; null for any other. */
export function localSkinIdOf(
  skin: Pick<SkinRecord, 'name' | 'base' | 'local'> | null | undefined,
): string | null {
  return skin?.name && (skin.local || isLocalSkinBase(skin.base)) ? skin.name : null
}

function withSlash(base: string): string {
  return base.endsWith('/') ? base : `${base}/`
}
