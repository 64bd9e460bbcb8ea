/*
 * Builds the routes for one kind of address; phone and e-mail differ only in their paths, the
 * field read and the column. A handler first brings the address into its stored form, then counts
 * the use, and only after that looks at a code or password. Refusals are thrown, so whatever was
 * counted before one stays counted unless it is taken back explicitly. The ways that sign somebody
 * in all end in `welcome`, which is told whether a code or a password was the proof.
 */
import { type Context, Hono } from 'hono'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { languageOf, word } from '../http/wording'
import type { Services } from '../services'
import { type Address, addressColumn, readAddress } from './address'
import { countUse, spend, takeBackUse } from './allowances'
import {
  type Asker,
  askerName,
  countShared,
  findAsker,
  resetShared,
  takeBackShared,
} from './askers'
import { makeCode, spendCode } from './codes'
import { canSendTo } from './messenger'
import { checkNewPassword, checkNickname, findByAddress } from './users'
import { welcome } from './welcome'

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

/** Signing in and up with a phone number or an e-mail address, by code or by password. */
export function addressRoutes(services: Services, kind: Address['kind']) {
  const { settings, database, secrets, passwords, captcha, addressOf } = services
  const routes = new Hono()
  const paths = PATHS[kind]

  routes.post(paths.sendCode, async (c) => {
    const fields = await Fields.ofBody(c)
    const address = readAddress(kind, fields.text(kind))
    // Comes before the captcha, so that nobody solves one for a code that can't be sent.
    if (!canSendTo(kind, settings))
      throw new Refusal(kind === 'email' ? 'noMailCodes' : 'noPhoneCodes')
    await captcha.demand(fields, 'message')
    await spend(database, 'codes for a client', addressOf(c))
    const asker = await findAsker(c, services, address)
    // This count makes the pause between two codes. It comes before the shared one, so asking
    // again too soon doesn't use up the larger allowance.
    const { isExceeded } = await countUse(database, 'code to an address', askerName(asker))
    if (isExceeded) throw new Refusal('codeJustSent')
    const codes = await countShared(database, 'codes to an address', asker)
    if (codes.isExceeded) throw new Refusal('tooManyTries')
    await sendCode(c, services, asker)
    return success(c)
  })

  routes.post(paths.codeLogin, async (c) => {
    const fields = await Fields.ofBody(c)
    const address = readAddress(kind, fields.text(kind))
    await checkCode(c, address, fields)
    // A new address gets its account here; for a known one the conflict leaves the row as it is.
    // The address is already proved by the code.
    await database.rows(
      sql`INSERT INTO users (${addressColumn(address)}) VALUES (${address.value})
          ON CONFLICT DO NOTHING`,
    )
    return welcome(c, services, await findByAddress(database, address), { kind: 'code' })
  })

  routes.post(paths.passwordLogin, async (c) => {
    const fields = await Fields.ofBody(c)
    const address = readAddress(kind, fields.text(kind))
    await spend(database, 'sign-ins of a client', addressOf(c))
    const asker = await findAsker(c, services, address)
    const tries = await countShared(database, 'sign-in to an account', asker)
    if (tries.isExceeded) throw new Refusal('tooManyTries')
    // The current try is included: the first three pass without a captcha, the fourth needs one.
    if (tries.used > FREE_TRIES) {
      // Nothing was tried yet: the same password comes again with the captcha.
      await captcha.demand(fields, 'account').catch(async (refusal: unknown) => {
        await takeBackShared(database, 'sign-in to an account', asker)
        throw refusal
      })
    }

    const user = await findByAddress(database, address)
    // An unknown address goes through the same check with a null hash and gets the same refusal as
    // a wrong password.
    const hash = user?.password_hash ?? null
    if (!(await passwords.isRight(fields.text('password'), hash))) throw new Refusal('signInWrong')
    await resetShared(database, 'sign-in to an account', asker)
    return welcome(c, services, user, { kind: 'password', hash })
  })

  routes.post(paths.register, async (c) => {
    const fields = await Fields.ofBody(c)
    const address = readAddress(kind, fields.text(kind))
    const password = checkNewPassword(fields.text('password'))
    // A blank nickname is allowed and stored as an empty string; only one with content is checked.
    const nickname = fields.text('nickname').trim() && checkNickname(fields.text('nickname'))
    // Who is told to sign in instead can do so with the same code.
    await checkCode(c, address, fields, async () => {
      if (await findByAddress(database, address)) throw new Refusal('accountExists')
    })
    const hash = await passwords.hash(password)
    const created = await firstRow(
      database,
      sql`INSERT INTO users (${addressColumn(address)}, nickname, password_hash)
          VALUES (${address.value}, ${nickname}, ${hash})
          ON CONFLICT DO NOTHING RETURNING id`,
    )
    // Another request may have made the account since the check above, while the password was
    // being hashed. The insert then returns no row.
    if (!created) throw new Refusal('accountExists')
    const user = await findByAddress(database, address)
    return welcome(c, services, user, { kind: 'password', hash })
  })

  // `checkDoor` is handed on to `spendCode` and not run here, so that its refusal can leave the
  // code unspent.
  async function checkCode(
    c: Context,
    address: Address,
    fields: Fields,
    checkDoor?: () => Promise<void>,
  ) {
    await spend(database, 'code tries for a client', addressOf(c))
    const asker = await findAsker(c, services, address)
    await spendCode(database, secrets.codes, asker, fields.text('code'), checkDoor)
  }

  return routes
}

async function sendCode(c: Context, { database, secrets, sendMessage }: Services, asker: Asker) {
  const language = languageOf(c.req.header('Accept-Language'))
  const code = await makeCode(database, secrets.codes, asker)
  const message = {
    to: asker.address,
    subject: word('codeMailSubject', language),
    text: word('codeMessage', language, { code }),
  }
  try {
    await sendMessage(message)
  } catch (error) {
    console.error(`[accounts] a code could not be sent: ${error}`)
    // The user got nothing, so both counts for the address go back and a new code can be asked for
    // at once. The use counted for the client stays.
    await takeBackUse(database, 'code to an address', askerName(asker))
    await takeBackShared(database, 'codes to an address', asker)
    throw new Refusal('messageNotSent')
  }
}
