import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { authRoutes } from './accounts/authRoutes'
import { userRoutes } from './accounts/userRoutes'
import { collectionRoutes } from './collections/collectionRoutes'
import { isPlainType, plainHeaders, securityHeadersFor } from './headers'
import { limitBody, readPastRefused } from './http/bodyLimit'
import { Refusal, failure } from './http/reply'
import { chessDbRoute } from './openings/chessDbRoute'
import { recentRoutes } from './recent/recentRoutes'
import { recognitionRoute } from './recognition/recognitionRoute'
import { recordRoutes } from './records/recordRoutes'
import type { Services } from './services'
import { skinRoutes } from './skins/skinRoutes'
import { serveFiles } from './staticFiles'
import { studyRoutes } from './study/studyRoutes'
import { clientRoutes } from './support/clientRoutes'
import { feedbackRoute } from './support/feedbackRoute'

/** One game of the largest size with what stands around it, or a batch of many small ones. */
const LARGEST_BODY = 10 * 1024 * 1024
/** Anybody may send these, and reading JSON keeps everybody else waiting. */
const LARGEST_SIGN_IN = 64 * 1024

/** These bring what is to be kept, or write tens of thousands of rows at once. */
const KEEPING_PATHS = [
  '/client-events',
  '/collections/batch-add-items',
  '/collections/create',
  '/collections/fork-collection',
  '/collections/fork-record',
  '/collections/reorder-items',
  '/collections/reorder-records',
  '/feedback',
  '/game-records/batch-create',
  '/game-records/create',
  '/users/avatar',
]

export function createApp(services: Services, webFolder: string) {
  const app = new Hono()
  app.use(async (c, next) => {
    await next()
    const headers = isPlainType(c.res.headers.get('Content-Type') ?? '')
      ? plainHeaders
      : securityHeadersFor(c.req.header('User-Agent') ?? '')
    for (const [name, value] of Object.entries(headers)) c.res.headers.set(name, value)
  })
  app.route('/api', apiRoutes(services, webFolder))
  app.get('*', serveFiles(webFolder))
  app.notFound((c) => c.text('Not found', 404))
  app.onError((error, c) => failure(c, error))
  return app
}

function apiRoutes(services: Services, webFolder: string) {
  const api = new Hono()
  // Outermost: compressing drops headers that were set on a finished reply.
  api.use(async (c, next) => {
    await next()
    if (!c.res.headers.has('Cache-Control')) c.res.headers.set('Cache-Control', 'no-store')
  })
  api.use(compress())
  api.use(readPastRefused)
  // Pages of other sites can make their visitors' browsers send these, and use up what those may try.
  api.post('*', async (c, next) => {
    if (c.req.header('Sec-Fetch-Site') === 'cross-site') {
      throw new Refusal(undefined, { status: 403 })
    }
    await next()
  })
  api.use(limitBody(LARGEST_BODY))
  api.use('/auth/*', limitBody(LARGEST_SIGN_IN))
  api.use(async (c, next) => {
    // That of a session goes on without a change, so that users can still read.
    const isRenewal = c.req.path.endsWith('/auth/refresh')
    if (c.req.method === 'POST' && !isRenewal) await services.checkRoom('change')
    await next()
  })
  for (const path of KEEPING_PATHS) {
    api.use(path, async (_, next) => {
      await services.checkRoom('content')
      await next()
    })
  }
  api.route('/auth', authRoutes(services))
  api.route('/users', userRoutes(services))
  api.route('/collections', collectionRoutes(services))
  api.route('/game-records', recordRoutes(services))
  api.route('/recent', recentRoutes(services))
  api.route('/study', studyRoutes(services))
  api.route('/skins', skinRoutes(webFolder))
  api.route('/', clientRoutes(services))
  api.route('/', feedbackRoute(services))
  api.route('/', recognitionRoute(services))
  api.route('/', chessDbRoute(services))
  api.all('*', (c) => c.json({ code: 1, msg: '', data: null }, 404))
  return api
}
