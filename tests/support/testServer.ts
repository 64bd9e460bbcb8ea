/*
 * Runs the server application inside the test process, over a database and a temporary folder made
 * for the test. Requests are handed straight to the application, so no port is opened. Outgoing
 * messages land in a list instead of being sent, and signing up reads its code from there. A
 * signed-in user keeps the tokens and sends them along with later requests through the same
 * server. Stop the server at the end, as that closes the database and removes the folder.
 */
import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Message } from '../../server/accounts/messenger'
import { Passwords } from '../../server/accounts/passwords'
import { createApp } from '../../server/app'
import type { Database } from '../../server/database/database'
import { openMemoryDatabase } from '../../server/database/embeddedDatabase'
import { migrate } from '../../server/database/migrate'
import { sql } from '../../server/database/sql'
import { openOutsideDatabase } from '../../server/database/outsideDatabase'
import { createServices } from '../../server/services'
import { readSettings } from '../../server/settings'

export interface Answer<Data> {
  status: number
  code: number
  msg: string
  data: Data
}

export const PASSWORD = 'correct horse'

/** Tests make many hashes, and nobody guesses at them. */
const CHEAP_HASH = { N: 2, r: 8, p: 1 }

/** The network address of all clients that name no other. */
const HOME = '192.0.2.1'

/**
 * The endpoints over a database of their own. With TEST_DATABASE_URL that is a new schema in an
 * outside PostgreSQL, so that the same tests prove the same SQL on both.
 */
export class TestServer {
  readonly messages: Message[] = []
  /**
   * Field initializers run before the constructor body, so the folder exists by the time the
   * settings and the application need it.
   */
  private readonly folder = mkdtempSync(join(tmpdir(), 'qivora-server-'))
  private readonly app

  /**
   * Private because it expects a migrated database: over() migrates first, and sibling() reuses a
   * database for which that has been done.
   */
  private constructor(
    readonly database: Database,
    environment: Record<string, string>,
  ) {
    // The order of the entries decides: a test can override TRUSTED_PROXIES, but DATA_DIR stays
    // the folder of this server.
    const settings = readSettings({
      TRUSTED_PROXIES: '1',
      ...environment,
      DATA_DIR: this.folder,
    })
    // The two entries after the spread replace the services of the same name, for messages and for
    // password hashes.
    const services = {
      ...createServices(settings, database),
      sendMessage: async (message: Message) => void this.messages.push(message),
      passwords: new Passwords(CHEAP_HASH),
    }
    this.app = createApp(services, this.folder)
  }

  static async start(): Promise<TestServer> {
    return TestServer.over(await openTestDatabase())
  }

  static async over(database: Database): Promise<TestServer> {
    await migrate(database)
    return new TestServer(database, {})
  }

  /** Another server of the same application. */
  sibling(environment: Record<string, string>): TestServer {
    // The database is shared, but the folder and the list of messages are not: a code that the
    // sibling sends is found through the sibling's codeFor. Stopping either server closes the
    // database for both.
    return new TestServer(this.database, environment)
  }

  async stop() {
    await this.database.close()
    rmSync(this.folder, { recursive: true, force: true })
  }

  /** The paths of all endpoints. */
  endpoints(): string[] {
    const routes = this.app.routes.filter(({ method }) => method !== 'ALL')
    return routes
      .map(({ path }) => path.replace(/^\/api(?=\/)/, ''))
      .filter((path) => path !== '/*')
  }

  async ask<Data>(
    path: string,
    { body, headers }: { body?: object; headers?: Record<string, string> } = {},
  ): Promise<Answer<Data>> {
    // A body makes it a POST, and even an empty object counts as one. FormData is passed on as it
    // is, so that the request writes its own multipart header. Headers of the caller come last and
    // can replace the language and the address.
    const response = await this.app.request(`/api${path}`, {
      method: body ? 'POST' : 'GET',
      body: body instanceof FormData ? body : body && JSON.stringify(body),
      headers: { 'Accept-Language': 'en-US', 'X-Forwarded-For': HOME, ...headers },
    })
    // Rejects if the answer isn't JSON, so this is for endpoints that answer with the usual
    // envelope.
    return { status: response.status, ...(await response.json()) }
  }

  /** In the place of the browser's own: what the application sends reaches this server. */
  readonly fetch = async (address: string, init: RequestInit = {}): Promise<Response> => {
    // Copies the headers, so those of the caller stay unchanged. Unlike in ask(), the client
    // address is set last and can't be chosen by the caller.
    const headers = new Headers(init.headers)
    headers.set('X-Forwarded-For', HOME)
    return this.app.request(address, { ...init, headers })
  }

  /** The code that was last sent to an address. */
  codeFor(address: string): string {
    // Searches from the end, as one address may have got several codes. Without a message, or
    // without six digits in a row in it, the result is an empty string.
    const message = this.messages.findLast(({ to }) => to.value === address)
    return /\d{6}/.exec(message?.text ?? '')?.[0] ?? ''
  }

  async signUp(): Promise<TestUser> {
    // A random address makes each call a new account, even on a database that is shared with a
    // sibling.
    const email = `${randomUUID()}@example.org`
    await this.ask('/auth/email/send-code', { body: { email } })
    // The code can be read here because the request before it has been awaited.
    const body = { email, code: this.codeFor(email), password: PASSWORD, nickname: '' }
    const { data } = await this.ask<SignIn>('/auth/email/register', { body })
    return new TestUser(this, email, data)
  }
}

export interface SignIn {
  access_token: string
  refresh_token: string
  user: { id: string }
  needs_setup: boolean
}

export class TestUser {
  constructor(
    private readonly server: TestServer,
    readonly email: string,
    readonly signIn: SignIn,
  ) {}

  get headers() {
    return { Authorization: `Bearer ${this.signIn.access_token}` }
  }

  get<Data>(path: string): Promise<Answer<Data>> {
    return this.server.ask(path, { headers: this.headers })
  }

  /**
   * The default body matters: without one, ask() would send a GET.
   */
  post<Data>(path: string, body: object = {}): Promise<Answer<Data>> {
    return this.server.ask(path, { headers: this.headers, body })
  }

  /** The same account on another device. */
  async signInAgain(): Promise<TestUser> {
    // Gives a new user object with tokens of its own. This one keeps the tokens it had, so a test
    // can use both sessions side by side.
    const body = { email: this.email, password: PASSWORD }
    const { data } = await this.server.ask<SignIn>('/auth/email/login', { body })
    return new TestUser(this.server, this.email, data)
  }

  async signInByCode(): Promise<TestUser> {
    // The deletion below clears the allowances of the whole database, not just those of this
    // address.
    const { email } = this
    // The code that the account was made with was sent a moment ago.
    await this.server.database.rows(sql`DELETE FROM allowances`)
    await this.server.ask('/auth/email/send-code', { body: { email } })
    const body = { email, code: this.server.codeFor(email) }
    const { data } = await this.server.ask<SignIn>('/auth/email/code-login', { body })
    return new TestUser(this.server, email, data)
  }
}

async function openTestDatabase(): Promise<Database> {
  const url = process.env.TEST_DATABASE_URL
  if (!url) return openMemoryDatabase()
  // The name goes into the SQL unquoted, where dashes wouldn't be allowed.
  const schema = `test_${randomUUID().replaceAll('-', '')}`
  // A first connection makes the schema and is closed again. The second one has it as its search
  // path, so the tables of the test end up there.
  const maker = openOutsideDatabase(url)
  await maker.script(`CREATE SCHEMA ${schema}`)
  await maker.close()
  // Decoded, the option reads "-c search_path=" and the schema. It is appended with a question
  // mark, so TEST_DATABASE_URL has to come without a query of its own.
  const database = openOutsideDatabase(`${url}?options=-c%20search_path%3D${schema}`)
  return {
    ...database,
    // The schema has to be dropped while the connection is still open. CASCADE takes the tables in
    // it along.
    async close() {
      await database.script(`DROP SCHEMA ${schema} CASCADE`)
      await database.close()
    },
  }
}
