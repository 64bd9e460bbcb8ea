/*
 * Turns the parsed `skin.json` of the application's own pack into a typed record. A wrong type or
 * picture extension throws, because the pack can't be used without them, while the remaining
 * fields are shortened, filtered or replaced by an empty value.
 */
import { SkinPackError } from '@/core/archive/skinPackError'
import { isFiniteNumber } from '@/core/numbers'
import { isJsonObject, trimText, textOf } from '@/core/records/jsonValue'
import type { SkinParams, SkinType } from '@/services/skinRecord'
import type { SkinExt } from '../localSkin'
import { normalizeShadow } from '../pieceShadow'

/** How the application's own pack describes itself. */
export interface SkinJson {
  type: SkinType
  title: string
  author: string
  ext: SkinExt
  assets: string[]
  params: SkinParams | null
  /** Boards only. */
  toSpin?: boolean
}

const MAX_TEXT_LENGTH = 60

export function validateSkinJson(json: unknown, allowedAssets: readonly string[]): SkinJson {
  if (!isJsonObject(json)) throw new SkinPackError('bad-json', 'skin.json 格式不对')
  const { type, title, author, ext, assets, params, toSpin } = json
  if (type !== 'board' && type !== 'piece') {
    throw new SkinPackError('bad-json', 'skin.json 缺少 type')
  }
  if (ext !== 'webp' && ext !== 'png') {
    throw new SkinPackError('bad-json', 'skin.json 的 ext 只能是 webp / png')
  }
  // Anything but an array counts as an empty list, and names that aren't allowed are dropped
  // without an error.
  const listed: readonly unknown[] = Array.isArray(assets) ? assets : []
  return {
    type,
    title: trimText(title).slice(0, MAX_TEXT_LENGTH),
    author: textOf(author).slice(0, MAX_TEXT_LENGTH),
    ext,
    assets: listed.filter(isOneOf(allowedAssets)),
    params: isJsonObject(params) ? readParams(type, params) : null,
    ...(type === 'board' ? { toSpin: Boolean(toSpin) } : {}),
  }
}

function isOneOf(names: readonly string[]) {
  return (value: unknown): value is string => typeof value === 'string' && names.includes(value)
}

function readParams(type: SkinType, params: Record<string, unknown>): SkinParams {
  // Finite numbers stay under whatever key they have. A shadow is an object and so falls out here;
  // for pieces it is added again in its normalised form, for a board it stays out.
  const numbers = Object.entries(params).filter(([, value]) => isFiniteNumber(value))
  const shadow = type === 'piece' ? normalizeShadow(params.shadow) : null
  return { ...Object.fromEntries(numbers), ...(shadow ? { shadow } : {}) }
}
