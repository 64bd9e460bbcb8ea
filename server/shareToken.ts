import { randomBytes } from 'node:crypto'

/** What a share link is known by: short enough to pass on, too long to guess. */
export function newShareToken(): string {
  return randomBytes(12).toString('base64url')
}
