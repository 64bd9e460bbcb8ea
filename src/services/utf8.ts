const encoder = new TextEncoder()

export function utf8Size(text: string): number {
  return encoder.encode(text).length
}

/** The longest beginning of the text that fits into so many bytes, no character cut in two. */
export function cutToUtf8Size(text: string, maxBytes: number): string {
  return text.slice(0, encoder.encodeInto(text, new Uint8Array(maxBytes)).read)
}
