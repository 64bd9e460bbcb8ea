// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { START_FEN } from '@/core/board/position'
import type { ChessDB } from './chessDb'
import type { ChessDbResult } from './cloudAnswer'
import { decodeCloudCacheValue, encodeCloudCacheValue } from './cloudCacheValue'

/**
 * Each test sets this text before it asks; the stubbed fetch hands it out for any address.
 */
let reply: string
let asked: string[]
/** How often it may be asked lives as long as the page, so each test takes the module anew. */
let database: typeof ChessDB

beforeEach(async () => {
  // The pauses are measured with Date.now, so the clock has to be one that the tests can move.
  vi.useFakeTimers()
  setActivePinia(createPinia())
  asked = []
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    // Made anew for each request, since the body of a response can be read only once.
    return new Response(reply)
  })
  vi.resetModules()
  database = (await import('./chessDb')).ChessDB
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('reads the moves of a position and names them', async () => {
  // The value of winrate has a colon of its own, the second note marks a table move by "-M-", and
  // the zero character at the end has to go before the text is read.
  reply = 'move:h2e2,score:12,rank:2,note:! (20-02),winrate:50:1|move:b2e2,score:29990,note:W-M-7\0'
  expect(await database.queryFen(START_FEN, 'en-US')).toEqual({
    msg: '',
    side: 'w',
    moveList: [
      {
        move: 'h2e2',
        score: 12,
        rank: 2,
        note: '! (20-02)',
        winrate: '50:1',
        type: 'normal',
        chn_move_name: 'C2=5',
      },
      { move: 'b2e2', score: 29990, note: 'W-M-7', type: 'egtb', chn_move_name: 'C8=5' },
    ],
  })
  expect(asked).toEqual([
    `/api/chessdb.php?action=queryall&learn=1&showall=0&board=${START_FEN.replace(' ', '%20')}`,
  ])
})

it.each(['', '<html>Sign in, please</html>', 'move:none,score:1'])(
  'takes "%s" for no answer at all',
  async (page) => {
    reply = page
    await expect(database.queryFen(START_FEN)).rejects.toMatchObject({ code: 'ERR_BODY' })
  },
)

it('leaves the database alone for longer each time it was asked too often', async () => {
  const pauses: number[] = []
  // The pause doubles from 10 to 20 to 40 and stops at 60. "unknown" is a proper answer and sets
  // the length back, so the last refusal costs 10 again.
  for (const answer of ['limit', 'limit', 'limit', 'limit', 'limit', 'unknown', 'limit']) {
    reply = answer === 'limit' ? 'rate limit exceeded' : answer
    const { msg } = await database.queryFen(START_FEN)
    if (msg === 'unknown') continue
    // Asked during the pause, this gets its answer without a request. That is why only the seven
    // questions of the list are counted at the end.
    expect(await database.queryFen(START_FEN)).toMatchObject({ msg: 'rate_limit' })
    const start = Date.now()
    while (database.isRateLimited()) vi.advanceTimersByTime(1000)
    pauses.push((Date.now() - start) / 1000)
  }
  expect(pauses).toEqual([10, 20, 40, 60, 60, 10])
  expect(asked).toHaveLength(7)
})

/**
 * A position without moves is kept only when it is "unknown". Moves keep their score and the first
 * letter of their type; a score that is no number becomes 0, and the names are left out because
 * they depend on the language.
 */
const KEPT: [ChessDbResult, string | null][] = [
  [{ msg: 'unknown', side: 'w' }, '?'],
  [{ msg: 'checkmate', side: 'w' }, null],
  [{ msg: '', side: 'w', moveList: [] }, null],
  [
    {
      msg: '',
      side: 'w',
      moveList: [
        { move: 'a0a1', score: -3, type: 'normal', chn_move_name: '' },
        { move: 'b0b1', score: Number.NaN, chn_move_name: '' },
      ],
    },
    'a0a1 -3n|b0b1 0',
  ],
]

it.each(KEPT)('keeps %o as %s', (answer, value) => {
  expect(encodeCloudCacheValue(answer)).toBe(value)
})

it('reads no damaged record', () => {
  // The side to move isn't in the record either; whoever reads it takes the side from the
  // position.
  expect(decodeCloudCacheValue('a0a1 5e|b0b1 -7')).toEqual({
    msg: '',
    moveList: [
      { move: 'a0a1', score: 5, type: 'egtb' },
      { move: 'b0b1', score: -7 },
    ],
  })
  // One bad entry spoils the whole record: the first move of the last text is readable, yet
  // nothing is returned.
  expect([null, '', 'a0a1', 'a0a1 5|x'].map(decodeCloudCacheValue)).toEqual([
    null,
    null,
    null,
    null,
  ])
})
