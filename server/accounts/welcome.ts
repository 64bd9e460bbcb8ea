/*
 * Starts a sign-in for a user who was found and replies with its tokens and the account; with no
 * user, or no tokens from `start`, it refuses.
 */
import type { Context } from 'hono'
import { Refusal, success } from '../http/reply'
import type { Services } from '../services'
import type { SignInProof } from './signIns'
import { type User, presentUser } from './users'

/** Signs a user in who has proved to be one. */
export async function welcome(
  c: Context,
  { signIns, addressOf }: Services,
  user: User | undefined,
  proof: SignInProof,
) {
  const tokens = user && (await signIns.start(user.id, addressOf(c), proof))
  if (!tokens) throw new Refusal()
  // `needs_setup` is true as long as the account has no password.
  return success(c, {
    ...tokens,
    user: presentUser(user, { hasFreshCode: proof.kind === 'code' }),
    needs_setup: user.password_hash === null,
  })
}
