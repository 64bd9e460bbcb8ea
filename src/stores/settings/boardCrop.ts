import { isJsonObject } from '@/core/records/jsonValue'

/** Board skins shown untrimmed, by their names; the others are trimmed and enlarged. */
export type BoardCrop = Record<string, 'original'>

const MAX_KEY_LENGTH = 200

export function sanitizeBoardCrop(value: unknown): BoardCrop {
  if (!isJsonObject(value)) return {}
  const crop: BoardCrop = {}
  for (const [key, mode] of Object.entries(value)) {
    if (key && key.length <= MAX_KEY_LENGTH && mode === 'original') crop[key] = mode
  }
  return crop
}
