/*
 * Runs useOpeningBook against a hand-made store and a Xiangqi game. openBook wires the two
 * together in an effect scope and waits until the store has loaded; learn then puts an answer for
 * the current position into the map behind cachedLookup and raises bookCacheVersion. The tests
 * cover automatic play, the limits on it, and the lookup and arrows of the shown position.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { Xiangqi } from '@/core/game/xiangqi'
import type { BookAnswer, OpeningBookStore } from '@/services/platform/openingBook'
import { bookFenKey } from './bookMoves'
import { useOpeningBook } from './useOpeningBook'

// The book's patience is measured with performance.now, so that clock has to move with
// advanceTimersByTime too.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const bookMove = (move: string) => ({ move, score: 5, games: 1, sources: [], primary: 'Mine' })

async function openBook(settings = {}) {
  const answers = new Map<string, BookAnswer>()
  const lookup = vi.fn()
  const store: OpeningBookStore = reactive({
    books: [{}],
    hasActiveBooks: true,
    bookCacheVersion: 0,
    cachedLookup: (fen: string) => answers.get(bookFenKey(fen)),
    lookup,
    lookupMany: async () => {},
    writeTargetBook: null,
    putBookMove: async () => ({ ok: true }),
    deleteBookMove: async () => ({ ok: true }),
  })
  const game = new Xiangqi()
  const pushThinkingDetail = vi.fn()
  const scope = effectScope()
  const book = scope.run(() =>
    useOpeningBook({
      loadStore: async () => store,
      getGame: () => game,
      getThinkingSettings: () => ({ book: settings }),
      makeMoveByString(move) {
        game.makeMoveByString(move)
        return true
      },
      getBanMoves: () => ['h2e2'],
      pushThinkingDetail,
      getBoardSide: () => 'b',
      getLanguage: () => 'en-US',
      syncEngine: () => {},
      getNextMoves: () => [],
      getEngineLines: () => [],
      getLinePositions: () => [],
    }),
  )
  if (!book) throw new Error('no scope')
  // loadStore answers with a promise. Until it has settled there is no store, and tryBookAutoMove
  // would say "skip" instead of "waiting".
  await vi.advanceTimersByTimeAsync(0)
  function learn(moves: string[]) {
    answers.set(bookFenKey(game.getFen()), { hit: true, moves: moves.map(bookMove), disabled: [] })
    // The map isn't reactive, so the raised version is what makes the computed values read it
    // again.
    store.bookCacheVersion += 1
  }
  return { book, game, lookup, learn, pushThinkingDetail }
}

it('plays one move for a position, and none that is banned', async () => {
  const { book, game, learn, pushThinkingDetail } = await openBook()
  expect(book.tryBookAutoMove()).toBe('waiting')
  learn(['h2e2', 'b2e2'])
  expect(book.tryBookAutoMove()).toBe('moved')
  // b2e2 has led to a new position that nothing was learned about, so the second call waits and
  // plays nothing.
  expect(book.tryBookAutoMove()).toBe('waiting')
  expect(game.moveTree.getRoot().next.map(({ move }) => move)).toEqual(['b2e2'])
  // Seen from black's side of the board.
  expect(pushThinkingDetail.mock.calls).toMatchObject([[{ score: { cp: -5 }, book: 'Mine' }]])
})

it('leaves a position to the engine that the book is slow about, or may not play', async () => {
  const { book } = await openBook()
  expect(book.tryBookAutoMove()).toBe('waiting')
  // One millisecond more than the 1500 the engine is willing to wait.
  vi.advanceTimersByTime(1501)
  expect(book.tryBookAutoMove()).toBe('skip')
  const short = await openBook({ max_ply: 0 })
  short.learn(['b2e2'])
  expect(short.book.tryBookAutoMove()).toBe('skip')
})

it('looks the shown position up, and draws its moves while the pointer is over them', async () => {
  const { book, lookup, learn } = await openBook()
  book.refreshBookPosition()
  await nextTick()
  expect(lookup).toHaveBeenCalledTimes(1)
  learn(['a0a1', 'a0a2', 'b0a2', 'b0c2', 'b2a2', 'b2c2', 'b2d2', 'b2e2', 'b2f2', 'b2g2'])
  expect(book.bookArrows.value).toBeNull()
  book.setBookRegionHover(true)
  book.setBookHover('b2g2')
  // Ten moves, eight arrows: the ninth is dropped, while the tenth stays because it is hovered,
  // and keeps its number.
  expect(book.bookArrows.value?.map(({ index }) => index)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 10])
  expect(book.bookArrows.value?.at(-1)?.highlighted).toBe(true)
})
