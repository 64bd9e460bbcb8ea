type Loose = string | number | null | undefined

/** True for a number and for a text that reads as one, the blank text included. */
export function isNumber(value: Loose): boolean {
  return value !== null && value !== undefined && !Number.isNaN(Number(value))
}

/** The value as a number within the bounds; a bound that is no number doesn't bind. */
export function limit(value: Loose, min?: Loose, max?: Loose, fallback?: Loose): number {
  const given = value ?? fallback
  let number = isNumber(given) ? Number(given) : 0
  if (isNumber(max)) number = Math.min(number, Number(max))
  if (isNumber(min)) number = Math.max(number, Number(min))
  return number
}

export function rand(min: number, max: number): number {
  return min + Math.floor(Math.random() * (max - min + 1))
}

export function guid(): string {
  return 'xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx'.replace(/x/g, () => rand(0, 15).toString(16))
}

export function fcc(code: number): string {
  return String.fromCharCode(code)
}

export function cca(text: string, index = 0): number {
  return text.charCodeAt(index)
}

export function join(codes: readonly number[]): string {
  return codes.map(fcc).join('')
}

/** Pads in front ("left", "l"), behind ("right", "r"), or on both sides with the odd one behind. */
export function strpad(
  text: string | null | undefined,
  width: Loose,
  pad = ' ',
  side = '',
): string {
  const value = text ?? ''
  const missing = limit(width, 0, undefined, 0) - value.length
  if (missing <= 0) return value

  const filler = pad || ' '
  const full = value.length + missing
  if (side === 'left' || side === 'l') return value.padStart(full, filler)
  if (side === 'right' || side === 'r') return value.padEnd(full, filler)
  return value.padStart(value.length + Math.floor(missing / 2), filler).padEnd(full, filler)
}

export function trim(text: string): string {
  return text.trim()
}

/** Takes out every stretch from "<" to the next ">"; a "<" that nothing closes stays. */
export function stripTags(text: string): string {
  const kept: string[] = []
  let at = 0
  for (;;) {
    const open = text.indexOf('<', at)
    const close = open < 0 ? -1 : text.indexOf('>', open)
    if (close < 0) return kept.join('') + text.slice(at)
    kept.push(text.slice(at, open))
    at = close + 1
  }
}

export function replaceNbsp(text: string): string {
  return text.replaceAll('\u00a0', ' ')
}

/** 20210503 as 2021-05-03. */
export function dateFormat(text: string): string {
  return text.replace(/^(\d{4})(\d{2})(\d{2})$/, '$1-$2-$3')
}

/** Bytes as hexadecimal digits, to compare with a file's magic; empty when they aren't all there. */
export function subhex(bytes: ArrayLike<number>, start: number, count: number): string {
  if (start + count > bytes.length) return ''
  const digits = (_: unknown, index: number) => bytes[start + index].toString(16).padStart(2, '0')
  return Array.from({ length: count }, digits).join('')
}

export function checkNonPrintable(bytes: ArrayLike<number>): boolean {
  return Array.from(bytes).some(
    (byte) => byte === 127 || (byte < 32 && byte !== 9 && byte !== 10 && byte !== 13),
  )
}

/** The style that turns an element, prefixed for older page engines too. */
export function degToRotateCSS(degrees: number): string {
  return ['', '-o-', '-ms-', '-moz-', '-webkit-']
    .map((prefix) => `${prefix}transform:rotate(${degrees}deg);`)
    .join('')
}

/** More arguments than this overflow the stack of some browsers. */
const CHUNK = 8192

export function unitsToText(units: Uint16Array): string {
  let text = ''
  for (let at = 0; at < units.length; at += CHUNK) {
    text += String.fromCharCode(...units.subarray(at, at + CHUNK))
  }
  return text
}
