// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { applyLocale } from '@/locales'
import { HttpError } from '@/services/httpRequest'
import { useNetStore } from '@/stores/net'
import { useSettingsStore } from '@/stores/settings'
import { ChessDB } from './chessDb'
import type { ChessDbResult, CloudMove } from './cloudAnswer'
import { chessDbStatusKey, cloudPanelRows } from './cloudPanelRows'
import { useCloudLookup } from './useCloudLookup'

/**
 * Two kings and a red rook on a1, with the a-file open for a1a9.
 */
const ENDGAME = '3k5/9/9/9/9/9/9/9/R8/4K4 w'

let game: Xiangqi
let banned: string[]
let rows: unknown[]
let isFlipped: boolean
let lookup: ReturnType<typeof useCloudLookup>
/**
 * onScopeDispose in useCloudLookup needs an active scope, and no component provides one here.
 */
const scope = effectScope()

const entry = (move: string, score: number, type: CloudMove['type'] = 'normal'): CloudMove => ({
  move,
  score,
  type,
  chn_move_name: move,
})
const moves = (...moveList: CloudMove[]): ChessDbResult => ({ msg: '', side: 'w', moveList })

beforeEach(() => {
  // The lookup measures its gaps with performance.now() and setTimeout, so the tests have to move
  // the clock by hand.
  vi.useFakeTimers()
  setActivePinia(createPinia())
  game = new Xiangqi()
  banned = []
  rows = []
  isFlipped = false
  vi.spyOn(ChessDB, 'queryFen').mockResolvedValue(moves(entry('h2e2', 12), entry('b2e2', 8)))
  vi.spyOn(ChessDB, 'cachedFen').mockResolvedValue(null)
  vi.spyOn(ChessDB, 'isRateLimited').mockReturnValue(false)
  scope.run(() => {
    lookup = useCloudLookup({
      // Getters, because tests replace the game, the banned moves and the flip after the lookup
      // was built.
      getGame: () => game,
      isFlipped: () => isFlipped,
      getBanMoves: () => banned,
      playMove: () => true,
      showRow: (row) => rows.push(row),
      refreshBookPosition: () => {},
      syncEngine: () => {},
    })
  })
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Squares are [file, row from the top]: [7, 7] to [4, 7] is h2e2.
 */
const play = (from: [number, number], to: [number, number]) => game.makeMove(from, to)

it('asks once for positions that pass by quickly, and shows no late answer', async () => {
  lookup.queryChessDb()
  play([7, 7], [4, 7])
  lookup.queryChessDb()
  play([7, 0], [6, 2])
  lookup.queryChessDb()
  await vi.advanceTimersByTimeAsync(0)
  // The answer for the first position is there by now, but the game has moved on, so showFor()
  // drops it.
  expect(lookup.chessdbResult.value).toBeNull()
  await vi.advanceTimersByTimeAsync(150)
  // The first query goes out at once, the second starts the 150 ms timer and the third finds it
  // running. When it fires it takes the position of that moment, so the one in between is never
  // asked about.
  expect(vi.mocked(ChessDB.queryFen).mock.calls.map(([fen]) => fen)).toEqual([
    new Xiangqi().getFen(),
    game.getFen(),
  ])
  expect(lookup.chessdbResult.value).toMatchObject({ msg: '' })

  play([1, 7], [2, 7])
  lookup.queryChessDb()
  // Cleared at once, before any request goes out: the old moves must not pass for those of the new
  // position.
  expect(lookup.chessdbResult.value).toBeNull()
})

it('asks again when the network is back', async () => {
  const net = useNetStore()
  net.navigatorOnline = false
  vi.spyOn(net, 'probeNow').mockResolvedValue(false)
  // Nobody calls queryChessDb() here; the watcher on net.online does, both times. The offline
  // answer isn't recorded and sets no queriedAt, so the second query is neither skipped nor
  // deferred.
  await vi.advanceTimersByTimeAsync(0)
  expect(lookup.chessdbResult.value).toMatchObject({ msg: 'offline' })
  net.navigatorOnline = true
  await vi.advanceTimersByTimeAsync(0)
  expect(lookup.chessdbResult.value).toMatchObject({ msg: '' })
})

it.each([
  ['the database had no time', new HttpError('ERR_STATUS', 'busy', { status: 502, data: '' })],
  ['the request got lost', new HttpError('ERR_NETWORK', 'lost')],
])('asks again about a position when %s', async (_, failure) => {
  vi.spyOn(useNetStore(), 'reportNetworkError').mockImplementation(() => {})
  vi.mocked(ChessDB.queryFen)
    .mockRejectedValueOnce(failure)
    .mockResolvedValueOnce({ msg: 'rate_limit', side: 'w' })
  const answers = []
  lookup.queryChessDb()
  // Samples are taken at 1, 11 and 21 seconds. The failure at 0 sets a retry for 10 s, which gets
  // 'rate_limit' and sets another for 20 s, which gets the default answer.
  for (let tries = 0; tries < 3; tries += 1) {
    await vi.advanceTimersByTimeAsync(1000)
    answers.push(lookup.chessdbResult.value?.msg)
    await vi.advanceTimersByTimeAsync(9000)
  }
  expect(answers).toEqual([undefined, 'rate_limit', ''])
})

it('waits two seconds for the move of the database', async () => {
  vi.mocked(ChessDB.queryFen).mockReturnValue(new Promise(() => {}))
  // The patience of 2000 ms counts from the first tryChessDbAutoMove(), not from the query. The
  // limit is inclusive: still waiting at 2000, given up at 2001.
  lookup.queryChessDb()
  expect(lookup.tryChessDbAutoMove()).toBe('waiting')
  await vi.advanceTimersByTimeAsync(2000)
  expect(lookup.tryChessDbAutoMove()).toBe('waiting')
  await vi.advanceTimersByTimeAsync(1)
  expect(lookup.tryChessDbAutoMove()).toBe('skip')
})

it.each([
  ['a failed request', () => Promise.reject(new HttpError('ERR_NETWORK', 'lost')), 1],
  ['too many questions', async () => ({ msg: 'rate_limit' as const, side: 'w' as const }), 0],
])('lets the engine play at once after %s', async (_, answer, reported) => {
  const report = vi.spyOn(useNetStore(), 'reportNetworkError').mockImplementation(() => {})
  vi.mocked(ChessDB.queryFen).mockImplementation(answer)
  lookup.queryChessDb()
  await vi.advanceTimersByTimeAsync(0)
  // Both answers set wantedSince to -Infinity, which uses up the patience at once. Only the
  // failure without a reply is reported as a network error.
  expect(lookup.tryChessDbAutoMove()).toBe('skip')
  expect(report).toHaveBeenCalledTimes(reported)
})

it('plays the best move that is not banned, and shows it from below the board', async () => {
  isFlipped = true
  banned = ['h2e2']
  lookup.queryChessDb()
  await vi.advanceTimersByTimeAsync(0)
  expect(lookup.tryChessDbAutoMove()).toBe('moved')
  // h2e2 with 12 is banned, which leaves b2e2 with 8 for white. Black sits at the bottom of the
  // flipped board, hence -8.
  expect(rows).toMatchObject([{ pv: 'b2e2', score: { cp: -8 }, board_side: 'b', move_side: 'w' }])
})

it.each([
  [entry('a1a9', 40), 'skip'],
  [entry('a1a9', 29_990, 'egtb'), 'moved'],
] as const)('beyond the opening plays only out of endgame tables: %o', async (best, outcome) => {
  useSettingsStore().thinkingSettings.chessdb.disable_ply = 0
  // No answer is held yet, which alone would give 'waiting'; 'skip' shows that the position itself
  // was refused.
  expect(lookup.tryChessDbAutoMove()).toBe('skip')
  game = new Xiangqi(ENDGAME)
  vi.mocked(ChessDB.queryFen).mockResolvedValue(moves(best))
  lookup.queryChessDb()
  await vi.advanceTimersByTimeAsync(0)
  expect(lookup.tryChessDbAutoMove()).toBe(outcome)
})

it('lists moves from the side of the user', () => {
  const answer = moves(entry('a0a1', 5), entry('a0a2', 29_995, 'egtb'), entry('a0a3', 0, 'egtb'))
  // White's 29,995 becomes mate -5 for black. The tabled 0 still gets the tone 'mate', as values
  // from 0 up count as good; isDraw tells it apart.
  expect(cloudPanelRows(answer, 'b')).toMatchObject([
    { rank: 1, tone: 'disadvantage', score: { cp: -5 } },
    { rank: 2, tone: 'mated', score: { mate: -5 } },
    { rank: 3, tone: 'mate', score: null, isDraw: true },
  ])
  expect(chessDbStatusKey({ msg: 'checkmate', side: 'b' })).toBe('gui.chessDbStatus.blackMated')
  expect(chessDbStatusKey(answer)).toBeNull()
})

it('asks again in another language, since its answers name the moves', async () => {
  lookup.queryChessDb()
  // Gets past the 150 ms gap, so that the query after the change of language isn't deferred.
  await vi.advanceTimersByTimeAsync(200)
  const renamed = moves({ ...entry('h2e2', 12), chn_move_name: 'C2=5' })
  vi.mocked(ChessDB.queryFen).mockResolvedValue(renamed)
  // The watcher empties the records first; otherwise the known answer with its old names would be
  // shown again.
  applyLocale('en-US')
  await vi.advanceTimersByTimeAsync(0)
  expect(lookup.chessdbResult.value).toEqual(renamed)
  expect(ChessDB.queryFen).toHaveBeenLastCalledWith(game.getFen(), 'en-US')
  // The locale is shared state, so it is put back.
  applyLocale('zh-CN')
})
