import type { Context } from 'hono'
import { createMiddleware } from 'hono/factory'
import type { SignIns, Viewer } from '../accounts/signIns'
import { Refusal } from './reply'

/** For what needs an account. */
export function signedIn(signIns: SignIns) {
  return createMiddleware<{ Variables: { viewer: Viewer } }>(async (c, next) => {
    const viewer = await readViewer(c, signIns)
    if (!viewer) throw new Refusal(undefined, { status: 401 })
    c.set('viewer', viewer)
    await next()
  })
}

/**
 * For what strangers may see too. A token that is no longer good is refused all the same: its user
 * would otherwise be taken for a stranger instead of renewing it.
 */
export function anybody(signIns: SignIns) {
  return createMiddleware<{ Variables: { viewer: Viewer | null } }>(async (c, next) => {
    c.set('viewer', await readViewer(c, signIns))
    await next()
  })
}

async function readViewer(c: Context, signIns: SignIns): Promise<Viewer | null> {
  const token = c.req.header('Authorization')?.replace(/^Bearer /, '')
  if (!token) return null
  const viewer = await signIns.viewerOf(token)
  if (!viewer) throw new Refusal(undefined, { status: 401 })
  return viewer
}
