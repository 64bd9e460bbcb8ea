import { isJsonObject } from '@/core/records/jsonValue'

/**
 * The text for a language among those that the server sent, or the next best. Lists of texts count
 * as texts.
 */
export function pickLocalized(texts: unknown, locale: string, fallback: unknown): unknown {
  if (!isJsonObject(texts)) return fallback
  const candidates = [texts[locale], texts['zh-CN'], fallback, ...Object.values(texts)]
  return candidates.find(hasText) ?? fallback
}

function hasText(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(hasText)
  return typeof value === 'string' && value.trim() !== ''
}
