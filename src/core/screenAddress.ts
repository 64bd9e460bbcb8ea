/** What isn't the application's own: pages with a start of their own, and what the server answers. */
export const OTHER_PAGES = [
  /^\/(auth|guide|setup-guide)(?=[/?]|$)/,
  /^\/(api|legal)\//,
  /^[^?]+\.html(?=\?|$)/,
]

/**
 * The application's screens stand after "#". Who leaves that out means a screen all the same, where it
 * can't be a file; null where it isn't one.
 */
export function screenAddress({ pathname, search }: Pick<URL, 'pathname' | 'search'>) {
  const isFile = /\.[^/]*$/.test(pathname)
  if (pathname === '/' || isFile || OTHER_PAGES.some((page) => page.test(pathname))) return null
  return `/#${pathname}${search}`
}
