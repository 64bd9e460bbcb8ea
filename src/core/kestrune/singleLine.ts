/** For formats that give a value one line of their text. */
export function singleLine(value: string): string {
  return value.replace(/[\r\n]+/g, ' ')
}
