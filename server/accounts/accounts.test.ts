/*
 * Drives the account routes through one test server and its database, which all tests here share.
 * Nothing in this file empties the tables in between, so the tests sign up users of their own or
 * use addresses that no other test takes. A sibling is the same server with other settings and
 * knows the same accounts. Most refusals come with status 200 and code 1; status 401 is for a
 * session that doesn't count. The `X-Forwarded-For` header plays the part of another network, and
 * time passes by changing rows in the database.
 */
import { solveChallenge, type Challenge } from 'altcha-lib'
import { deriveKey } from 'altcha-lib/algorithms/pbkdf2'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { SqlText, sql } from '../database/sql'
import { countUse, takeBackUse } from './allowances'
import { PASSWORD, type SignIn, TestServer, TestUser } from '../../tests/support/testServer'

let server: TestServer

beforeAll(async () => {
  server = await TestServer.start()
})

afterAll(() => server.stop())

/**
 * Fails at once if the server refuses to send, so that a test never goes on with an older code.
 */
async function sendCode(email: string) {
  expect(await server.ask('/auth/email/send-code', { body: { email } })).toMatchObject({ code: 0 })
  return server.codeFor(email)
}

describe('signing in', () => {
  it('knows the user on every device until that device signs out', async () => {
    const desktop = await server.signUp()
    const phone = await desktop.signInAgain()
    const { refresh_token } = phone.signIn
    await phone.post('/auth/logout', { refresh_token })

    // The access token ends with the sign-out too, not just the refresh token that was handed in.
    expect(await phone.get('/users/me')).toMatchObject({ status: 401 })
    // A refused renewal is an ordinary answer with code 1, unlike the 401 for a dead access token.
    expect(await phone.post('/auth/refresh', { refresh_token })).toMatchObject({
      status: 200,
      code: 1,
    })
    expect(await desktop.get('/users/me')).toMatchObject({
      code: 0,
      data: { email: desktop.email, has_password: true },
    })
  })

  it('renews the access token for several tabs that hold the same refresh token', async () => {
    const user = await server.signUp()
    const { refresh_token } = user.signIn
    // The tabs renew one after the other with the same token, so a renewal must not use it up.
    for (const _tab of ['first', 'second']) {
      const { data } = await server.ask<{ access_token: string }>('/auth/refresh', {
        body: { refresh_token },
      })
      const renewed = new TestUser(server, user.email, { ...user.signIn, ...data })
      expect(await renewed.get('/users/me')).toMatchObject({ code: 0 })
    }
  })

  it('calls no session ended while the database is away, since it could renew none', async () => {
    const headers = { Authorization: 'Bearer of half an hour ago' }
    expect(await server.ask('/users/me', { headers })).toMatchObject({ status: 401 })
    // Only the next query fails. The same header that has just got 401 must now get 500, because a
    // failed lookup says nothing about the session.
    const rows = vi.spyOn(server.database, 'rows').mockRejectedValueOnce(new Error('away'))
    const log = vi.spyOn(console, 'error').mockImplementationOnce(() => {})
    expect(await server.ask('/users/me', { headers })).toMatchObject({ status: 500 })
    // The server is shared, so a spy left in place would stay for the tests that follow.
    rows.mockRestore()
    log.mockRestore()
  })

  it('refuses strangers after too many wrong passwords and codes, but not the owner', async () => {
    const owner = await server.signUp()
    const { email } = owner
    const { refresh_token } = owner.signIn
    await owner.post('/auth/logout', { refresh_token })
    // Without headers the request comes from the network where the owner signed up; this is what
    // sets the owner apart from the strangers below.
    const signIn = (password: string, headers = {}) =>
      server.ask('/auth/email/login', { body: { email, password }, headers })
    const enter = (code: string, headers = {}) =>
      server.ask('/auth/email/code-login', { body: { email, code }, headers })
    expect(await signIn('wrong')).toMatchObject({
      status: 200,
      code: 1,
      msg: 'Wrong account or password',
    })

    const code = await sendCode(email)
    // The code could happen to be 000000, and then the wrong guess would be right.
    const wrongCode = code === '000000' ? '000001' : '000000'
    const strangers = Array.from({ length: 20 }, (_, host) => ({
      'X-Forwarded-For': `198.51.100.${host}`,
    }))
    await Promise.all(strangers.map((stranger) => signIn('wrong', stranger)))
    await Promise.all(strangers.map((stranger) => enter(wrongCode, stranger)))

    // This network has tried nothing yet and brings the right password and the right code, but is
    // refused for what the others did.
    const another = { 'X-Forwarded-For': '203.0.113.1' }
    const refused = { code: 1, msg: expect.stringContaining('many') }
    expect(await signIn(PASSWORD, another)).toMatchObject(refused)
    expect(await enter(code, another)).toMatchObject({ code: 1 })
    expect(await signIn(PASSWORD)).toMatchObject({ code: 0 })
    // The code is still good here: the guesses of the strangers have not killed it for the owner.
    expect(await enter(code)).toMatchObject({ code: 0 })
  })

  it('lets no single stranger keep the owner from signing in on a new network', async () => {
    const { email } = await server.signUp()
    const ask = (path: string, network: string, fields = {}) =>
      server.ask(`/auth/email/${path}`, {
        body: { email, ...fields },
        headers: { 'X-Forwarded-For': network },
      })
    const [stranger, hotel] = ['198.51.100.1', '203.0.113.1']
    for (let hour = 0; hour < 11; hour++) {
      // The answer isn't checked, since the stranger is expected to be refused at some point.
      await ask('send-code', stranger)
      // Lifts the pause between two codes, as if time had passed. The pattern doesn't match the
      // longer count, named "codes to an address", so that one goes on growing through all eleven
      // rounds.
      await server.database.rows(
        sql`DELETE FROM allowances WHERE name LIKE 'code to an address: %'`,
      )
    }
    for (let guess = 0; guess < 21; guess++) await ask('login', stranger, { password: 'wrong' })

    // The stranger has used up a good deal for this address by now, but a network that did nothing
    // can still ask for a code.
    expect(await ask('send-code', hotel)).toMatchObject({ code: 0 })
    const code = server.codeFor(email)
    // Five wrong guesses kill a code for the one who makes them. Six from the stranger must leave
    // the code of the hotel alone.
    for (let guess = 0; guess < 6; guess++) await ask('code-login', stranger, { code: 'wrong' })
    expect(await ask('code-login', hotel, { code })).toMatchObject({ code: 0 })
    const other = '203.0.113.2'
    expect(await ask('login', other, { password: PASSWORD })).toMatchObject({ code: 0 })
  })

  it('makes an account of an unknown address that proves itself by a code', async () => {
    // The capitals are there on purpose: the address is kept in lower case, and the code has to be
    // looked up in that form.
    const email = 'New.Player@example.org'
    await server.ask('/auth/email/send-code', { body: { email } })
    const code = server.codeFor(email.toLowerCase())
    const { data } = await server.ask<SignIn>('/auth/email/code-login', { body: { email, code } })
    expect(data.needs_setup).toBe(true)

    // The account came from the code and not from `signUp`, so the test user is put together by
    // hand from the answer.
    const user = new TestUser(server, email, data)
    const profile = { nickname: '棋友_1', password: PASSWORD }
    expect(await user.post('/auth/setup-profile', profile)).toMatchObject({ code: 0 })
    // A profile can be set up once. A second call is refused, even with the same content.
    expect(await user.post('/auth/setup-profile', profile)).toMatchObject({ code: 1 })
    expect((await user.signInAgain()).signIn.needs_setup).toBe(false)
  })
})

describe('codes', () => {
  const signIn = (email: string, code: string) =>
    server.ask('/auth/email/code-login', { body: { email, code } })

  it('open an account once', async () => {
    const code = await sendCode('once@example.org')
    // Both requests run at the same time, so looking at the code and using it up must be one step.
    // Either may win, hence the sorting.
    const answers = await Promise.all([1, 2].map(() => signIn('once@example.org', code)))
    expect(answers.map((answer) => answer.code).toSorted()).toEqual([0, 1])
  })

  it('stay good for who signs up, and is told that the account is there already', async () => {
    const { email } = await server.signUp()
    const code = await sendCode(email)
    const body = { email, code, password: 'another one' }
    const answer = await server.ask('/auth/email/register', { body })
    // The refusal must come before the code is used up; the next line signs in with the same one.
    expect(answer).toMatchObject({ code: 1, msg: expect.stringContaining('already exists') })
    expect(await signIn(email, code)).toMatchObject({ code: 0 })
  })

  it('are dead after five wrong guesses', async () => {
    const code = await sendCode('guess@example.org')
    for (let guess = 0; guess < 5; guess++) {
      await signIn('guess@example.org', code === '000000' ? '000001' : '000000')
    }
    // The sixth try brings the right code and is still refused.
    expect(await signIn('guess@example.org', code)).toMatchObject({ code: 1 })
  })

  it('are dead after their time', async () => {
    const code = await sendCode('late@example.org')
    // Ends all codes in the table at this moment, so that the next request comes too late without
    // any waiting.
    await server.database.rows(sql`UPDATE codes SET ends_at = now()`)
    expect(await signIn('late@example.org', code)).toMatchObject({ code: 1 })
  })

  it('may come from another network than they were asked from', async () => {
    const { email } = await server.signUp()
    const code = await sendCode(email)
    const headers = { 'X-Forwarded-For': '203.0.113.2' }
    const body = { email, code }
    expect(await server.ask('/auth/email/code-login', { body, headers })).toMatchObject({ code: 0 })
  })

  it('are refused to phones where only mail is sent, and the other way round', async () => {
    // Each sibling has one way to send only, mail or text messages, and must refuse the other kind
    // instead of taking the request and sending nothing.
    const mailing = server.sibling({ SMTP_URL: 'smtp://localhost' })
    const texting = server.sibling({ SMS_WEBHOOK: 'http://localhost' })
    const answersOf = async (sender: TestServer) => {
      const phone = await sender.ask('/auth/sms/send', { body: { phone: '13800138000' } })
      const mail = await sender.ask('/auth/email/send-code', { body: { email: 'm@example.org' } })
      // A success carries no message, so an empty one stands for "sent".
      return [phone.msg || 'sent', mail.msg || 'sent']
    }
    expect(await answersOf(mailing)).toEqual([expect.stringContaining('no codes'), 'sent'])
    expect(await answersOf(texting)).toEqual(['sent', expect.stringContaining('no codes')])
  })

  it('are not sent twice within a minute', async () => {
    await sendCode('twice@example.org')
    const again = await server.ask('/auth/email/send-code', {
      body: { email: 'twice@example.org' },
    })
    expect(again).toMatchObject({ status: 200, code: 1, msg: expect.stringContaining('moment') })
  })
})

/**
 * Does what a browser would do: fetches a challenge for the scene, solves it, and packs challenge
 * and solution as JSON in Base64. The scene matters, because a solution is accepted for that one
 * only.
 */
async function solveCaptcha(guarded: Pick<TestServer, 'ask'>, scene: string) {
  const { data: challenge } = await guarded.ask<Challenge>('/auth/captcha/challenge', {
    body: { scene },
  })
  const solution = await solveChallenge({ challenge, deriveKey })
  return Buffer.from(JSON.stringify({ challenge, solution })).toString('base64')
}

it('counts a password that has to come again with a captcha as one try', async () => {
  const { email } = await server.signUp()
  const guarded = server.sibling({ CAPTCHA: 'enforce' })
  const headers = { 'X-Forwarded-For': '203.0.113.77' }
  const signIn = async (password: string) => {
    const body = { email, password }
    const reply = await guarded.ask('/auth/email/login', { body, headers })
    // A wrong password is refused without data, while the demand for a captcha brings some. Only
    // then is the same password sent again, now with a solution.
    if (!reply.data) return reply
    const captcha_payload = await solveCaptcha(guarded, 'account')
    return guarded.ask('/auth/email/login', { body: { ...body, captcha_payload }, headers })
  }
  // Three tries are free, so the seven passwords take 3 + 4 × 2 = 11 requests and should count as
  // seven. A refusal for too many tries would have code 1 as well; only the right password below
  // shows that the limit wasn't reached.
  for (let tries = 0; tries < 7; tries++) expect(await signIn('wrong')).toMatchObject({ code: 1 })
  expect(await signIn(PASSWORD)).toMatchObject({ code: 0 })
})

it('allows nobody more tries when some are taken back after the count began anew', async () => {
  const use = [server.database, 'sign-in to an account', 'late'] as const
  await countUse(...use)
  // One use is counted and three are taken back. Without a floor at zero the count would be -2,
  // and the next use would make it -1 instead of 1.
  for (let late = 0; late < 3; late++) await takeBackUse(...use)
  expect(await countUse(...use)).toMatchObject({ used: 1 })
})

it('lets a solved captcha open one door, and only the one it was made for', async () => {
  const guarded = server.sibling({ CAPTCHA: 'enforce' })
  const solve = (scene: string) => solveCaptcha(guarded, scene)
  const send = (email: string, captcha_payload?: string) =>
    guarded.ask('/auth/email/send-code', { body: { email, captcha_payload } })

  // The captcha is demanded before the sending is counted, so these refused requests don't start
  // the pause between two codes for this address.
  expect(await send('a@example.org')).toMatchObject({
    code: 1,
    data: { error_code: 'captcha_required' },
  })
  expect(await send('a@example.org', await solve('account'))).toMatchObject({ code: 1 })
  const payload = await solve('message')
  expect(await send('a@example.org', payload)).toMatchObject({ code: 0 })
  // Another address is used here, so that the refusal can't come from the pause after the code
  // just sent to the first.
  expect(await send('b@example.org', payload)).toMatchObject({ code: 1 })
})

it('lets no page of another site use up the tries of its visitors', async () => {
  const { email } = await server.signUp()
  const signIn = (password: string, site: string) =>
    server.ask('/auth/email/login', {
      body: { email, password },
      headers: { 'Sec-Fetch-Site': site },
    })
  for (let tries = 0; tries < 21; tries++) {
    // The 403 must come before anything is counted. Otherwise the last line, from the same
    // network, would find the tries used up.
    expect(await signIn('wrong', 'cross-site')).toMatchObject({ status: 403 })
  }
  expect(await signIn(PASSWORD, 'same-origin')).toMatchObject({ code: 0 })
})

it('signs the other devices out when the password changes', async () => {
  const user = await server.signUp()
  const other = await user.signInAgain()
  const change = (old_password: string) =>
    user.post('/users/change-password', { old_password, new_password: 'another one' })
  // A wrong old password has status 200, not 401: the session itself is still good.
  expect(await change('wrong')).toMatchObject({ status: 200, code: 1 })
  expect(await change(PASSWORD)).toMatchObject({ code: 0 })
  expect(await other.get('/users/me')).toMatchObject({ status: 401 })
  // The device that made the change stays signed in.
  expect(await user.get('/users/me')).toMatchObject({ status: 200 })
})

describe('a code in place of the old password', () => {
  // Sends no old password, which is accepted only from a session that has lately entered a code.
  const replace = (user: TestUser) =>
    user.post('/users/change-password', { new_password: 'nobody knows it yet' })

  it('lets the owner throw out whoever has learned the password, and only the owner', async () => {
    // Both are sign-ins to the same account: one knows the password, the other has received a
    // code. The right to skip the old password belongs to the session, not to the account.
    const thief = await server.signUp()
    const owner = await thief.signInByCode()
    expect(owner.signIn.user).toMatchObject({ needs_old_password: false })
    expect(await thief.get('/users/me')).toMatchObject({ data: { needs_old_password: true } })
    expect(await replace(thief)).toMatchObject({ code: 1 })
    expect(await replace(owner)).toMatchObject({ code: 0 })
    expect(await thief.get('/users/me')).toMatchObject({ status: 401 })
    expect(await owner.get('/users/me')).toMatchObject({ status: 200 })
  })

  it('counts for a quarter of an hour', async () => {
    const owner = await (await server.signUp()).signInByCode()
    // Moves the entry of the code back by the whole span instead of waiting. Sign-ins without such
    // a time keep their null.
    await server.database.rows(
      sql`UPDATE sign_ins SET code_entered_at = code_entered_at - interval '15 minutes'`,
    )
    expect(await owner.get('/users/me')).toMatchObject({ data: { needs_old_password: true } })
    expect(await replace(owner)).toMatchObject({ code: 1 })
  })
})

it.each([
  ['/users/change-password', { new_password: PASSWORD }],
  ['/auth/setup-profile', { nickname: 'Lin', password: PASSWORD }],
])('signs the other devices out with the first password, by %s', async (path, fields) => {
  const user = await server.signUp()
  const other = await user.signInAgain()
  // Takes the password away, which leaves the account like one that was made by a code. Both
  // routes can then set a first password, and sessions from before must end just as with a change.
  await server.database.rows(
    sql`UPDATE users SET password_hash = NULL WHERE id = ${user.signIn.user.id}`,
  )
  expect(await user.post(path, fields)).toMatchObject({ code: 0 })
  expect(await other.get('/users/me')).toMatchObject({ status: 401 })
  expect(await user.get('/users/me')).toMatchObject({ status: 200 })
})

it('deletes an account only for who proves to own it', async () => {
  const user = await server.signUp()
  const remove = (proof: object) => user.post('/users/delete-account', proof)
  // A bare confirmation is not enough for an account that has a password and an address.
  expect(await remove({ method: 'confirm' })).toMatchObject({ code: 1 })
  expect(await remove({ method: 'password', password: 'wrong' })).toMatchObject({ code: 1 })
  // No code was asked for, so there is none that this could match.
  expect(await remove({ method: 'email', code: '000000' })).toMatchObject({ code: 1 })
  expect(await remove({ method: 'password', password: PASSWORD })).toMatchObject({ code: 0 })
  expect(await user.get('/users/me')).toMatchObject({ status: 401 })
})

it('keeps what strangers have tried when an account of a similar name is deleted', async () => {
  const user = await server.signUp()
  // The address of the deleted user is the end of this one. Deleting counts by a loose match on
  // the name would take these along.
  const email = `jo${user.email}`
  const signIn = () => server.ask('/auth/email/login', { body: { email, password: 'a guess' } })
  await signIn()
  // `strpos` compares plain text; with LIKE, an underscore in an address would match any
  // character.
  const readTries = () =>
    server.database.rows(sql`SELECT name, used FROM allowances WHERE strpos(name, ${email}) > 0`)
  const tries = await readTries()
  // Without this, two empty lists would be equal and the test would prove nothing.
  expect(tries).not.toEqual([])
  await user.post('/users/delete-account', { method: 'password', password: PASSWORD })
  expect(await readTries()).toEqual(tries)
})

it('leaves nothing behind that tells whose a deleted account was', async () => {
  const user = await server.signUp()
  const { id } = user.signIn.user
  const feedback = new FormData()
  feedback.append('text', 'The arrows are too thin')
  feedback.append('contact', 'wechat: cannon88')
  await user.post('/feedback', feedback)
  const visit = { type: 'visit', clientRef: 'ABCDEF', ctx: { uid: id } }
  await server.ask('/client-events', { body: visit })

  // Takes the table names from the database itself, so a table added later is searched without a
  // change here.
  const readAll = async () => {
    const tables = await server.database.rows<{ name: string }>(
      sql`SELECT tablename AS name FROM pg_tables WHERE schemaname = current_schema()`,
    )
    // The name of a table can't be a parameter of a query, so it goes into the text. The cast
    // turns a whole row into one string, whatever its columns are.
    const selections = tables.map(({ name }) => new SqlText([`SELECT t::text FROM ${name} t`], []))
    const rows = await Promise.all(selections.map((selection) => server.database.rows(selection)))
    return JSON.stringify(rows)
  }
  const traces = [id, user.email, 'cannon88']
  const found = (text: string) => traces.filter((trace) => text.includes(trace))
  // All three traces must be found first; otherwise their absence after the deletion would mean
  // nothing.
  expect(found(await readAll())).toEqual(traces)
  await user.post('/users/delete-account', { method: 'password', password: PASSWORD })
  const rest = await readAll()
  expect(found(rest)).toEqual([])
  // The feedback itself stays; only the contact and the link to the user go.
  expect(rest).toContain('The arrows are too thin')
})
