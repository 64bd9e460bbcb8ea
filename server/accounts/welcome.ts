import type { Context } from 'hono'
import { Refusal, success } from '../http/reply'
import type { Services } from '../services'
import { type User, presentUser } from './users'

/** Signs a user in who has proved to be one. */
export async function welcome(
  c: Context,
  { signIns, addressOf }: Services,
  user: User | undefined,
) {
  if (!user) throw new Refusal()
  return success(c, {
    ...(await signIns.start(user.id, addressOf(c))),
    user: presentUser(user),
    needs_setup: user.password_hash === null,
  })
}
