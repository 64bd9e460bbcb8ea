import { randomBytes } from 'node:crypto'
import { type Context, Hono } from 'hono'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { signedIn } from '../http/viewer'
import { languageOf, word } from '../http/wording'
import type { Services } from '../services'
import { type Address, addressColumn, readAddress } from './address'
import { countUse, resetUses, spend } from './allowances'
import { CAPTCHA_SCENES } from './captcha'
import { makeCode, spendCode } from './codes'
import { hashPassword, isPassword } from './passwords'
import {
  type User,
  checkNewPassword,
  checkNickname,
  findByAddress,
  findByWechat,
  presentUser,
} from './users'
import { readWechatId, wechatSignInUrl } from './wechat'

/** Wrong passwords before a client has to solve a captcha. */
const FREE_TRIES = 3

const PATHS = {
  phone: {
    sendCode: '/sms/send',
    codeLogin: '/sms/login',
    passwordLogin: '/phone/login',
    register: '/phone/register',
  },
  email: {
    sendCode: '/email/send-code',
    codeLogin: '/email/code-login',
    passwordLogin: '/email/login',
    register: '/email/register',
  },
} satisfies Record<Address['kind'], Record<string, string>>

export function authRoutes(services: Services) {
  const { settings, database, secrets, signIns, captcha, sendMessage, addressOf } = services
  const routes = new Hono()

  for (const kind of ['phone', 'email'] as const) {
    const paths = PATHS[kind]

    routes.post(paths.sendCode, async (c) => {
      const fields = await Fields.ofBody(c)
      const address = readAddress(kind, fields.text(kind))
      await captcha.demand(fields, 'message')
      await spend(database, 'codes for a client', addressOf(c))
      const { isExceeded } = await countUse(database, 'code to an address', address.value)
      if (isExceeded) throw new Refusal('codeJustSent')
      await spend(database, 'codes to an address', address.value)
      await sendCode(c, address)
      return success(c)
    })

    routes.post(paths.codeLogin, async (c) => {
      const fields = await Fields.ofBody(c)
      const address = readAddress(kind, fields.text(kind))
      await checkCode(c, address, fields)
      const column = addressColumn(address)
      await database.rows(
        sql`INSERT INTO users (${column}) VALUES (${address.value}) ON CONFLICT DO NOTHING`,
      )
      return welcome(c, await findByAddress(database, address))
    })

    routes.post(paths.passwordLogin, async (c) => {
      const fields = await Fields.ofBody(c)
      const address = readAddress(kind, fields.text(kind))
      await spend(database, 'sign-ins of a client', addressOf(c))
      const tries = await countUse(database, 'sign-in to an account', address.value)
      if (tries.isExceeded) throw new Refusal('tooManyTries')
      if (tries.used > FREE_TRIES) await captcha.demand(fields, 'account')

      const user = await findByAddress(database, address)
      if (!(await isPassword(fields.text('password'), user?.password_hash ?? null))) {
        throw new Refusal('signInWrong')
      }
      await resetUses(database, 'sign-in to an account', address.value)
      return welcome(c, user)
    })

    routes.post(paths.register, async (c) => {
      const fields = await Fields.ofBody(c)
      const address = readAddress(kind, fields.text(kind))
      const password = checkNewPassword(fields.text('password'))
      const nickname = fields.text('nickname').trim() && checkNickname(fields.text('nickname'))
      await checkCode(c, address, fields)
      const created = await firstRow(
        database,
        sql`INSERT INTO users (${addressColumn(address)}, nickname, password_hash)
            VALUES (${address.value}, ${nickname}, ${await hashPassword(password)})
            ON CONFLICT DO NOTHING RETURNING id`,
      )
      if (!created) throw new Refusal('accountExists')
      return welcome(c, await findByAddress(database, address))
    })
  }

  routes.get('/wechat/url', (c) => {
    if (!settings.wechat) throw new Refusal('wechatOff')
    const state = randomBytes(16).toString('hex')
    const returnUrl = `${settings.publicUrl ?? new URL(c.req.url).origin}/`
    return success(c, { url: wechatSignInUrl(settings.wechat, returnUrl, state), state })
  })

  routes.post('/wechat/callback', async (c) => {
    if (!settings.wechat) throw new Refusal('wechatOff')
    await spend(database, 'sign-ins of a client', addressOf(c))
    const fields = await Fields.ofBody(c)
    const wechatId = await readWechatId(settings.wechat, fields.text('code'))
    await database.rows(
      sql`INSERT INTO users (wechat_id) VALUES (${wechatId}) ON CONFLICT DO NOTHING`,
    )
    return welcome(c, await findByWechat(database, wechatId))
  })

  routes.get('/captcha/config', (c) => success(c, { mode: captcha.mode, provider: 'altcha' }))

  routes.post('/captcha/challenge', async (c) => {
    const scene = (await Fields.ofBody(c)).oneOf('scene', CAPTCHA_SCENES)
    const { isExceeded } = await countUse(database, 'captchas for a client', addressOf(c))
    if (isExceeded) throw new Refusal('tooManyTries', { status: 429 })
    return success(c, await captcha.makeChallenge(scene ?? 'message'))
  })

  routes.post('/refresh', async (c) => {
    const fields = await Fields.ofBody(c)
    const accessToken = await signIns.renew(fields.text('refresh_token'))
    if (!accessToken) throw new Refusal()
    return success(c, { access_token: accessToken })
  })

  routes.post('/logout', async (c) => {
    await signIns.end((await Fields.ofBody(c)).text('refresh_token'))
    return success(c)
  })

  routes.post('/setup-profile', signedIn(signIns), async (c) => {
    const fields = await Fields.ofBody(c)
    const nickname = checkNickname(fields.text('nickname'))
    const hash = await hashPassword(checkNewPassword(fields.text('password')))
    const { userId } = c.var.viewer
    const done = await firstRow(
      database,
      sql`UPDATE users SET nickname = ${nickname}, password_hash = ${hash}
          WHERE id = ${userId} AND password_hash IS NULL RETURNING id`,
    )
    if (!done) throw new Refusal('passwordSet')
    return success(c)
  })

  async function sendCode(c: Context, address: Address) {
    const language = languageOf(c.req.header('Accept-Language'))
    const code = await makeCode(database, secrets.codes, address)
    const message = {
      to: address,
      subject: word('codeMailSubject', language),
      text: word('codeMessage', language, { code }),
    }
    try {
      await sendMessage(message)
    } catch (error) {
      console.error(`[accounts] a code could not be sent: ${error}`)
      await resetUses(database, 'code to an address', address.value)
      throw new Refusal('messageNotSent')
    }
  }

  async function checkCode(c: Context, address: Address, fields: Fields) {
    await spend(database, 'code tries for a client', addressOf(c))
    await spendCode(database, secrets.codes, address, fields.text('code'))
  }

  async function welcome(c: Context, user: User | undefined) {
    if (!user) throw new Refusal()
    return success(c, {
      ...(await signIns.start(user.id)),
      user: presentUser(user),
      needs_setup: user.password_hash === null,
    })
  }

  return routes
}
