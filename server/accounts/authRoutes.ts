/*
 * Gathers the routes by which users sign in, stay signed in and sign out. Those for phone and
 * email come from addressRoutes, while the WeChat ones live here and end in welcome. Sign-ins
 * themselves are kept by the shared signIns service: refresh, logout and the first setting of a
 * password all go through it. Routes that strangers could call in masses count against an
 * allowance of the client's address before the costly step.
 */
import { randomBytes } from 'node:crypto'
import { Hono } from 'hono'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { signedIn } from '../http/viewer'
import type { Services } from '../services'
import { addressRoutes } from './addressRoutes'
import { countUse, spend } from './allowances'
import { CAPTCHA_SCENES } from './captcha'
import { checkNewPassword, checkNickname, findByWechat, findUser } from './users'
import { readWechatId, wechatSignInUrl } from './wechat'
import { welcome } from './welcome'

export function authRoutes(services: Services) {
  const { settings, database, signIns, passwords, captcha, addressOf, checkRoom } = services
  const routes = new Hono()
  routes.route('/', addressRoutes(services, 'phone'))
  routes.route('/', addressRoutes(services, 'email'))

  routes.get('/wechat/url', (c) => {
    if (!settings.wechat) throw new Refusal('wechatOff')
    const state = randomBytes(16).toString('hex')
    const returnUrl = `${settings.publicUrl ?? new URL(c.req.url).origin}/`
    return success(c, { url: wechatSignInUrl(settings.wechat, returnUrl, state), state })
  })

  routes.post('/wechat/callback', async (c) => {
    if (!settings.wechat) throw new Refusal('wechatOff')
    // Counted before the code is read and handed to readWechatId, so a client over its 200 uses in
    // 15 minutes causes no further work there.
    await spend(database, 'sign-ins of a client', addressOf(c))
    const code = (await Fields.ofBody(c)).text('code')
    const wechatId = await readWechatId(settings.wechat, code)
    // The first sign-in creates the user; later ones hit the conflict and change nothing. Two
    // callbacks at once for one new wechatId are fine too, since the lookup comes after the
    // insert.
    await database.rows(
      sql`INSERT INTO users (wechat_id) VALUES (${wechatId}) ON CONFLICT DO NOTHING`,
    )
    return welcome(c, services, await findByWechat(database, wechatId), { kind: 'wechat' })
  })

  routes.get('/captcha/config', (c) => success(c, { mode: captcha.mode, provider: 'altcha' }))

  routes.post('/captcha/challenge', async (c) => {
    const scene = (await Fields.ofBody(c)).oneOf('scene', CAPTCHA_SCENES)
    // Calls countUse instead of spend because this refusal carries status 429. Use 300 within the
    // hour still passes, use 301 doesn't.
    const { isExceeded } = await countUse(database, 'captchas for a client', addressOf(c))
    if (isExceeded) throw new Refusal('tooManyTries', { status: 429 })
    return success(c, await captcha.makeChallenge(scene ?? 'message'))
  })

  routes.post('/refresh', async (c) => {
    const refreshToken = (await Fields.ofBody(c)).text('refresh_token')
    const accessToken = await signIns.renew(refreshToken)
    if (!accessToken) throw new Refusal()
    // Pages take any refusal for the end of the session: a full disk must not sign everybody out.
    try {
      // When this throws, noteUse is skipped but the token still goes out. The sign-in's 90 days
      // then go on counting from the last use that was noted.
      await checkRoom('change')
      await signIns.noteUse(refreshToken, addressOf(c))
    } catch (error) {
      console.error(`[accounts] the use of a sign-in is not noted: ${error}`)
    }
    return success(c, { access_token: accessToken })
  })

  routes.post('/logout', async (c) => {
    // Access tokens of this sign-in stop working as well, because viewerOf wants a refresh_hash
    // that is still there. A token that matches no row changes nothing and gets the same reply.
    await signIns.end((await Fields.ofBody(c)).text('refresh_token'))
    return success(c)
  })

  /** For accounts that were made by a code. A password that is there is changed in the profile. */
  routes.post('/setup-profile', signedIn(signIns), async (c) => {
    const fields = await Fields.ofBody(c)
    const nickname = checkNickname(fields.text('nickname'))
    const password = checkNewPassword(fields.text('password'))
    const user = await findUser(database, c.var.viewer.userId)
    // Spares the slow hashing when a password is already there; the condition in the UPDATE below
    // is what decides.
    if (user?.password_hash) throw new Refusal('passwordSet')
    const hash = await passwords.hash(password)
    // Two requests at once may both have seen no password. The first UPDATE fills it, the second
    // then matches no row and is refused, so it can't overwrite the first.
    const done = await firstRow(
      database,
      sql`UPDATE users SET nickname = ${nickname}, password_hash = ${hash}
          WHERE id = ${c.var.viewer.userId} AND password_hash IS NULL RETURNING id`,
    )
    if (!done) throw new Refusal('passwordSet')
    await signIns.endOthers(c.var.viewer)
    return success(c)
  })

  return routes
}
