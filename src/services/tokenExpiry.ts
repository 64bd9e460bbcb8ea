/** When the token ends, in seconds since 1970; null when it doesn't say. */
export function jwtExpiry(token: string): number | null {
  try {
    const payload = (token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/')
    const claims: unknown = JSON.parse(atob(payload))
    if (typeof claims !== 'object' || claims === null || !('exp' in claims)) return null
    return typeof claims.exp === 'number' ? claims.exp : null
  } catch {
    return null
  }
}

export function tokenExpiresWithin(token: string, seconds = 0): boolean {
  const expiry = jwtExpiry(token)
  return expiry !== null && expiry - seconds <= Date.now() / 1000
}
