/** More arguments than this overflow the stack of some browsers. */
const CHUNK = 8192

export function unitsToText(units: Uint16Array): string {
  let text = ''
  for (let at = 0; at < units.length; at += CHUNK) {
    text += String.fromCharCode(...units.subarray(at, at + CHUNK))
  }
  return text
}
