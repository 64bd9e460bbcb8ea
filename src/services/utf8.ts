const encoder = new TextEncoder()

export function utf8Size(text: string): number {
  return encoder.encode(text).length
}

/** The longest beginning of the text that fits into so many bytes, no character cut in two. */
export function cutToUtf8Size(text: string, maxBytes: number): string {
  const bytes = encoder.encode(text).subarray(0, maxBytes)
  // As if more were to come: half a character is left out.
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes, { stream: true })
}
