/**
 * A comment stands on one line, its line feeds as "||". A tag inside it would be read as a tag, and
 * a "|" before a line feed would change places with it, so both hide a character behind its code.
 */
export function writeComment(comment: string): string {
  return comment
    .replace(/\[(?=\/?DhtmlXQ)/g, String.raw`\u005b`)
    .replace(/\|(?=\n)/g, String.raw`\u007c`)
    .replaceAll('\n', '||')
}

export function readComment(text: string): string {
  return text
    .replaceAll('||', '\n')
    .replace(/\\u([0-9a-f]{4})/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16)))
}
