/**
 * What a page of the application may do. Workers and the engine's modules need a leave of their own,
 * blob addresses are the drawn images' and the downloads'. Nothing comes from another host.
 * @param engineLeave what lets the engine's modules run
 */
const contentSecurityPolicy = (engineLeave: string) =>
  [
    "default-src 'self'",
    `script-src 'self' ${engineLeave}`,
    "worker-src 'self' blob:",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' blob: data:",
    "media-src 'self' blob: data:",
    "font-src 'self' data:",
    "connect-src 'self' blob: data:",
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'self'",
  ].join('; ')

/** All that a picture, a sound, a font or a style sheet needs, since nothing runs by itself in them. */
export const plainHeaders = {
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'strict-origin-when-cross-origin',
}

/**
 * On every other reply, worker scripts included. Without the first two no page gets shared memory,
 * and the multi-threaded engines never start.
 */
export const securityHeaders = {
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Embedder-Policy': 'require-corp',
  'Content-Security-Policy': contentSecurityPolicy("'wasm-unsafe-eval'"),
  ...plainHeaders,
}

const olderBrowsersHeaders: typeof securityHeaders = {
  ...securityHeaders,
  'Content-Security-Policy': contentSecurityPolicy("'unsafe-eval'"),
}

/** The first versions that tell the engine's modules from code made of text. */
const FIRST_TO_TELL = [
  { version: /Chrom(?:e|ium)\/(\d+)/, first: 97 },
  { version: /Firefox\/(\d+)/, first: 102 },
  // Every browser on an iPhone or iPad is the system's own at heart.
  { version: /OS (\d+)_\d+\S* like Mac OS X/, first: 16 },
  { version: /Version\/(\d+)\S* .*Safari\//, first: 16 },
]

/** Browsers that don't know the narrower leave would refuse the engine, so they get the wider one. */
export function securityHeadersFor(userAgent: string): typeof securityHeaders {
  for (const { version, first } of FIRST_TO_TELL) {
    const found = version.exec(userAgent)
    if (found) return Number(found[1]) < first ? olderBrowsersHeaders : securityHeaders
  }
  return securityHeaders
}

/** Drawings in SVG can hold scripts. */
export const isPlainType = (contentType: string) =>
  /^(?:image\/(?!svg)|audio\/|font\/|text\/css)/.test(contentType)
