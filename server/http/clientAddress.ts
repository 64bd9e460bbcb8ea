import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'

export type AddressOfClient = (c: Context) => string

/**
 * The network address that limits are counted by. Each proxy appends the address that it was
 * called from, so only what the trusted ones wrote, at the end of the header, can be believed.
 */
export function addressReader(trustedProxies: number): AddressOfClient {
  return (c) => {
    const named = (c.req.header('X-Forwarded-For') ?? '').split(',').map((text) => text.trim())
    const address = trustedProxies > 0 ? named.at(-trustedProxies) : undefined
    return networkOf(address || (getConnInfo(c).remote.address ?? ''))
  }
}

/** A single user commands a whole /64 of IPv6 addresses. */
function networkOf(address: string): string {
  if (!address.includes(':') || address.includes('.')) return address
  const [head, tail] = address.split('::', 2).map((part) => part.split(':').filter(Boolean))
  const missing = tail ? 8 - head.length - tail.length : 0
  const groups = [...head, ...Array.from({ length: missing }, () => '0'), ...(tail ?? [])]
  return groups.slice(0, 4).join(':')
}
