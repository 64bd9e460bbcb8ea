/*
 * Serves what people do with their own account: reading it, renaming it, changing its password,
 * giving it a picture and deleting it. Handlers behind `member` take the account from the sign-in
 * in `c.var.viewer`, not from an id in the request, and `self` loads its current row. A new
 * nickname or picture is answered with the account read again through `presentSelf`. Changing a
 * password and deleting the account ask for proof first; `checkPassword` and `checkDeletion` throw
 * a Refusal when it fails, so the writing after them is not reached.
 */
import { type Context, Hono } from 'hono'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import { limitBody } from '../http/bodyLimit'
import { Fields, isId } from '../http/fields'
import { readForm, readImage } from '../http/images'
import { Refusal, success } from '../http/reply'
import { signedIn } from '../http/viewer'
import type { Services } from '../services'
import type { Address } from './address'
import { spend } from './allowances'
import { findAsker } from './askers'
import { spendCode } from './codes'
import { deleteAccount } from './deleteAccount'
import type { Viewer } from './signIns'
import { type User, checkNewPassword, checkNickname, findUser, presentUser } from './users'

const LARGEST_AVATAR = 2 * 1024 * 1024

/**
 * `confirm` brings no proof at all, so `checkDeletion` accepts it just for accounts that have
 * nothing to prove with.
 */
const DELETION_PROOFS = ['sms', 'email', 'password', 'confirm'] as const

export function userRoutes(services: Services) {
  const { database, secrets, signIns, passwords } = services
  const routes = new Hono()
  const member = signedIn(signIns)

  routes.get('/me', member, async (c) => success(c, await presentSelf(c.var.viewer)))

  for (const path of ['/change-nickname', '/update']) {
    routes.post(path, member, async (c) => {
      const nickname = checkNickname((await Fields.ofBody(c)).text('nickname'))
      await database.rows(
        sql`UPDATE users SET nickname = ${nickname} WHERE id = ${c.var.viewer.userId}`,
      )
      return success(c, await presentSelf(c.var.viewer))
    })
  }

  routes.post('/change-password', member, async (c) => {
    const fields = await Fields.ofBody(c)
    const password = checkNewPassword(fields.text('new_password'))
    const { viewer } = c.var
    const user = await self(viewer)
    // Read once and used twice: a fresh code spares the user the old password here, and lifts the
    // condition on the old hash in the UPDATE below. An account without a password sets its first
    // one with neither.
    const isProved = await signIns.hasFreshCode(viewer)
    if (user.password_hash && !isProved) {
      const oldPassword = fields.text('old_password')
      if (!oldPassword) throw new Refusal('oldPasswordMissing')
      await checkPassword(user, oldPassword)
    }
    const hash = await passwords.hash(password)
    // The old password may have been changed while the new one was hashed, and then counts no longer.
    const changed = await firstRow(
      database,
      sql`UPDATE users SET password_hash = ${hash}
          WHERE id = ${user.id}
            AND (${isProved} OR password_hash IS NOT DISTINCT FROM ${user.password_hash})
          RETURNING id`,
    )
    // Suppose two requests both prove password A. The first stores B; the second then compares A's
    // hash with B's, updates no row and ends here.
    if (!changed) throw new Refusal('passwordWrong')
    // Follows the update, so that a refused change leaves the other sign-ins alone.
    await signIns.endOthers(viewer)
    return success(c)
  })

  // The form around the picture needs some room too: 2,097,152 + 10,000 = 2,107,152 bytes may
  // arrive, while `readImage` is still given the smaller limit for the picture itself.
  routes.post('/avatar', member, limitBody(LARGEST_AVATAR + 10_000), async (c) => {
    const image = await readImage((await readForm(c)).get('file'), LARGEST_AVATAR)
    if (!image) throw new Refusal('imageInvalid')
    // A new id with each picture: browsers keep the old one under its address for good.
    await database.transaction((connection) =>
      connection.rows(
        sql`INSERT INTO avatars (user_id, type, bytes)
            VALUES (${c.var.viewer.userId}, ${image.type}, ${image.bytes})
            ON CONFLICT (user_id) DO UPDATE SET
              id = excluded.id, type = excluded.type, bytes = excluded.bytes`,
      ),
    )
    return success(c, await presentSelf(c.var.viewer))
  })

  routes.get('/avatar/:id', async (c) => {
    const id = c.req.param('id')
    // Text that is no id gets the same 404 as an unknown picture, without a query.
    if (!isId(id)) return c.notFound()
    const avatar = await firstRow<{ type: string; bytes: Uint8Array<ArrayBuffer> }>(
      database,
      sql`SELECT type, bytes FROM avatars WHERE id = ${id}`,
    )
    if (!avatar) return c.notFound()
    return c.body(avatar.bytes, 200, {
      'Content-Type': avatar.type,
      'Cache-Control': 'public, max-age=31536000, immutable',
    })
  })

  routes.post('/delete-account', member, async (c) => {
    const fields = await Fields.ofBody(c)
    const user = await self(c.var.viewer)
    await checkDeletion(c, user, fields)
    await deleteAccount(database, c.var.viewer, user)
    return success(c)
  })

  // A sign-in can outlast its account's row; that is answered with 401 instead of an empty user.
  async function self({ userId }: Viewer): Promise<User> {
    const user = await findUser(database, userId)
    if (!user) throw new Refusal(undefined, { status: 401 })
    return user
  }

  async function presentSelf(viewer: Viewer) {
    return presentUser(await self(viewer), { hasFreshCode: await signIns.hasFreshCode(viewer) })
  }

  async function checkPassword(user: User, password: string) {
    // Spent before the password is compared, so a wrong guess costs as much as a right one.
    // Password changes and deletions draw on the same allowance of the account.
    await spend(database, 'sign-in to an account', user.id)
    if (!(await passwords.isRight(password, user.password_hash))) throw new Refusal('passwordWrong')
  }

  async function checkDeletion(c: Context, user: User, fields: Fields) {
    const checkCode = async (address: Address) => {
      // The address comes from the stored row, so a code sent to some other address named in the
      // request proves nothing.
      const asker = await findAsker(c, services, address)
      await spendCode(database, secrets.codes, asker, fields.text('code'))
    }
    const method = fields.oneOf('method', DELETION_PROOFS)
    if (method === 'sms' && user.phone) {
      await checkCode({ kind: 'phone', value: user.phone })
    } else if (method === 'email' && user.email) {
      await checkCode({ kind: 'email', value: user.email })
    } else if (method === 'password' && user.password_hash) {
      await checkPassword(user, fields.text('password'))
    } else if (method !== 'confirm' || user.phone || user.email || user.password_hash) {
      throw new Refusal('confirmByOther')
    }
  }

  return routes
}
