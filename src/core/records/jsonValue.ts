export type JsonObject = Record<string, unknown>

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The text itself; "" for anything that isn't text. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

/** The text without white space at its ends; "" for anything that isn't text. */
export function trimText(value: unknown): string {
  return textOf(value).trim()
}

/** A deep copy of plain JSON data, so that its receiver may change it freely. */
export function cloneJson<T>(value: T): T {
  return value === undefined ? value : JSON.parse(JSON.stringify(value))
}
