const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'
const BASE = BigInt(DIGITS.length)
const SHORT_LENGTH = 22
const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i
const SHORT_ID = /^[0-9A-Za-z]{22}$/

/** The short form of a server id, for addresses. Any other text stays as it is. */
export function shortId(value: string): string {
  if (!UUID.test(value)) return value
  let number = BigInt(`0x${value.replaceAll('-', '')}`)
  let text = ''
  while (number > 0n) {
    text = DIGITS.charAt(Number(number % BASE)) + text
    number /= BASE
  }
  return text.padStart(SHORT_LENGTH, '0')
}

/** The server id that an address names, in full or in its short form; null for anything else. */
export function expandShortId(value: unknown): string | null {
  if (typeof value !== 'string') return null
  if (UUID.test(value)) return value.toLowerCase()
  if (!SHORT_ID.test(value)) return null

  let number = 0n
  for (const digit of value) number = number * BASE + BigInt(DIGITS.indexOf(digit))
  const hex = number.toString(16).padStart(32, '0')
  if (hex.length > 32) return null
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}
