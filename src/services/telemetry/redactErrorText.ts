import { cutToUtf8Size } from '../utf8'

/** Takes positions and the queries of addresses out of an error text: they may be somebody's game or secret. */
export function redactErrorText(text: string, maxBytes = 384): string {
  const redacted = text
    .replace(/position[\s\S]*?(?=Reason:|$)/g, 'position [redacted] ')
    .replace(/https?:\/\/[^\s"'<>)]+/g, withoutQuery)
  return cutToUtf8Size(redacted, maxBytes)
}

function withoutQuery(address: string): string {
  try {
    const { origin, pathname } = new URL(address)
    return origin + pathname
  } catch {
    return '[url]'
  }
}
