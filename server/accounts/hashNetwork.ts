import { createHmac } from 'node:crypto'

/** Keyed: there are so few network addresses that a plain hash would tell each. */
export function hashNetwork(key: Uint8Array, networkAddress: string): string {
  return createHmac('sha256', key).update(networkAddress).digest('hex')
}
