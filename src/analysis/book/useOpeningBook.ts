/*
 * Links a store of opening books to the game on the board. The store is loaded in the background,
 * and until it arrives lookups find nothing and edits are refused. refreshBookPosition copies the
 * game's position into bookFen; rows and arrows follow it and bookCacheVersion, while two watchers
 * ask the store for positions it has no answer to. Their answers aren't returned but show up in
 * cachedLookup. tryBookAutoMove takes another path: it reads the game itself and reports whether
 * the book moved, may still answer, or leaves the move to somebody else.
 */
import { computed, nextTick, onScopeDispose, ref, shallowRef, watch } from 'vue'
import type { CandidateArrow } from '@/board/boardMarks'
import { getLocalMoveName } from '@/core/board/moveNames'
import { uciMoveToMoveCord } from '@/core/board/moves'
import { fenToTurn } from '@/core/board/position'
import { orientScore } from '@/core/evaluation/score'
import type { Xiangqi } from '@/core/game/xiangqi'
import { countPlies } from '@/core/tree/treeWalk'
import type { Side } from '@/core/types'
import type { BookEntry, BookMove, OpeningBookStore } from '@/services/platform/openingBook'
import type { BookThinkingRow } from '../thinking/thinkingDetail'
import {
  type BookEngineLine,
  type BookEntryDraft,
  bookEntryDraft,
  bookMoveChoices,
} from './bookEntries'
import {
  type BookMark,
  type LinePosition,
  bookAutoMoveAllowed,
  bookFenKey,
  bookLineMarks,
  filterBookMoves,
  normalizeBookSettings,
  pickBookMove,
} from './bookMoves'

/**
 * A hovered move beyond the eighth is drawn as well, so there can be nine arrows.
 */
const MOST_ARROWS = 8
/**
 * Starts anew with each change, so that a burst of answers or moves ends in one lookup of the
 * line.
 */
const MARKS_DELAY_MS = 150
/** So long the engine waits for the book's move. */
const PATIENCE_MS = 1500
/**
 * Above this number the noted waits are all forgotten at once, which keeps the map from growing
 * through a long session.
 */
const MOST_WAITS = 200
const REFUSED = { ok: false }

export interface OpeningBookOptions {
  /** The books of the shell. */
  loadStore?: (() => Promise<OpeningBookStore>) | null
  onStoreReady?: (store: OpeningBookStore) => void
  getGame: () => Xiangqi
  getThinkingSettings: () => { book?: unknown }
  /** Answers whether the move was legal and is played. */
  makeMoveByString: (move: string) => boolean
  getBanMoves: () => readonly string[]
  pushThinkingDetail: (row: BookThinkingRow) => void
  /** The side at the bottom of the board. */
  getBoardSide: () => Side
  getLanguage: () => string
  /** Looks what the engine should do now. */
  syncEngine: () => void
  /** The moves that follow in the game, the main one first. */
  getNextMoves: () => readonly string[]
  /** What the engine found for the position on the board. */
  getEngineLines: () => readonly BookEngineLine[]
  /** The first moves of the game. */
  getLinePositions: () => readonly LinePosition[]
}

export type OpeningBook = ReturnType<typeof useOpeningBook>

/** Consults the opening books about the game on the board, and lets them play in the engine's place. */
export function useOpeningBook(options: OpeningBookOptions) {
  const bookStore = shallowRef<OpeningBookStore | null>(null)
  const bookFen = ref('')
  const bookHoverMove = ref<string | null>(null)
  const isRegionHovered = ref(false)
  /** Since when the engine waits for an answer, by position. */
  const wantedSince = new Map<string, number>()
  let marksTimer: ReturnType<typeof setTimeout> | undefined

  const bookFeatureOn = computed(() => bookStore.value !== null)
  const bookHasBooks = computed(() => (bookStore.value?.books.length ?? 0) > 0)
  const bookHasActive = computed(() => bookStore.value?.hasActiveBooks ?? false)

  // Not awaited: the caller gets its refs at once, and they fill when the store is there.
  void loadBooks()
  onScopeDispose(() => clearTimeout(marksTimer))

  async function loadBooks(): Promise<void> {
    try {
      const store = await options.loadStore?.()
      if (!store) return
      // Set before onStoreReady is called, so the store stays in use even if that callback throws;
      // the error is then only logged.
      bookStore.value = store
      options.onStoreReady?.(store)
    } catch (error) {
      console.warn('[book]', error)
    }
  }

  /** undefined for a position that was never looked up. Follows the answers as they come. */
  function answerFor(fen: string) {
    const store = bookStore.value
    // Reading bookCacheVersion ties the computed values that call this to it. Without that they
    // would keep an old answer, as cachedLookup need not be reactive itself.
    return store && store.bookCacheVersion >= 0 ? store.cachedLookup(fen) : undefined
  }

  const bookResult = computed(() => (bookFen.value && answerFor(bookFen.value)) || null)
  const bookRows = computed(() => bookResult.value?.moves.map(withName) ?? [])
  const bookDisabledRows = computed(() => {
    // Disabled moves are listed only while there is a book to write to, since that is where they
    // could be enabled again.
    const rows = bookStore.value?.writeTargetBook ? bookResult.value?.disabled : null
    return rows?.map((row) => ({ ...withName(row), sources: [], games: 0 })) ?? []
  })

  const withName = <Row extends { move: string }>(row: Row) => ({
    ...row,
    name: nameOf(bookFen.value, row.move),
  })

  function nameOf(fen: string, move: string): string {
    try {
      return getLocalMoveName(fen, move, options.getLanguage()) || move
    } catch {
      return move
    }
  }

  /** Another position may be on the board. */
  function refreshBookPosition(): void {
    const fen = options.getGame().getFen()
    // Compared by key, so a position with the same key keeps its hovered move.
    if (bookFenKey(fen) !== bookFenKey(bookFen.value)) bookHoverMove.value = null
    bookFen.value = fen
  }

  watch([() => bookStore.value?.bookCacheVersion, bookHasActive, bookFen], () => {
    const fen = bookFen.value
    // Only undefined leads to a lookup. A null or an answer without a hit counts as known and
    // isn't asked for again.
    if (bookHasActive.value && fen && answerFor(fen) === undefined) bookStore.value?.lookup(fen)
  })

  const linePositions = computed(() => {
    // The game itself isn't reactive: the position on the board moves with it.
    void bookFen.value
    return bookHasActive.value ? orNone(options.getLinePositions) : []
  })
  const bookMarks = computed(() => bookLineMarks(linePositions.value, answerFor))
  const bookMarkOf = ({ moveId }: { moveId: string }): BookMark | null =>
    bookMarks.value.get(moveId) ?? null

  watch(
    () => [
      bookStore.value?.bookCacheVersion,
      ...linePositions.value.map(({ fen }) => bookFenKey(fen)),
    ],
    () => {
      // Cleared even when no book is active any more, so that a lookup planned earlier doesn't
      // run.
      clearTimeout(marksTimer)
      if (bookHasActive.value) marksTimer = setTimeout(lookUpLine, MARKS_DELAY_MS)
    },
  )

  function lookUpLine(): void {
    // Filtered when the timer ends, not when it starts: answers that came during the delay are no
    // longer asked for.
    const unknown = linePositions.value
      .map(({ fen }) => fen)
      .filter((fen) => answerFor(fen) === undefined)
    if (unknown.length === 0) return
    bookStore.value?.lookupMany(unknown).catch((error: unknown) => console.warn('[book]', error))
  }

  /** Shown while the pointer is over the book's moves. The one under it lies on top. */
  const bookArrows = computed((): CandidateArrow[] | null => {
    if (!isRegionHovered.value || bookRows.value.length === 0) return null
    // Numbers are given before filtering and sorting, so an arrow has the number of its row. The
    // sort is stable and moves just the hovered one: with the second of three rows hovered the
    // order is 1, 3, 2, and what is drawn last lies on top.
    return bookRows.value
      .map(({ move }, index) => ({
        moveCord: uciMoveToMoveCord(move),
        index: index + 1,
        kind: 'book' as const,
        current: false,
        highlighted: move === bookHoverMove.value,
      }))
      .filter(({ index, highlighted }) => index <= MOST_ARROWS || highlighted)
      .toSorted((a, b) => Number(a.highlighted) - Number(b.highlighted))
  })

  function setBookHover(move: string | null): void {
    bookHoverMove.value = move
  }

  function setBookRegionHover(isInside: boolean): void {
    isRegionHovered.value = isInside
    // A row that vanishes under the pointer may not report that it was left, so leaving the region
    // clears the hovered move too.
    if (!isInside) bookHoverMove.value = null
  }

  /** Changes the book that takes changes; null while there is none. */
  const bookEdit = computed(() => {
    const target = bookStore.value?.writeTargetBook
    if (!target) return null
    return {
      targetId: target.id,
      targetName: target.name,
      fen,
      addDraft,
      draftFor,
      save,
      toggle,
      remove,
    }
  })

  // Read from the game at each call, not from bookFen, which stands still until
  // refreshBookPosition runs.
  const fen = () => options.getGame().getFen()

  function addDraft() {
    const choices = bookMoveChoices(options.getNextMoves(), orNone(options.getEngineLines)).map(
      withName,
    )
    // The first choice fills the draft. Without a following move or an engine line to choose from
    // there is nothing to add, hence null.
    return choices.length > 0 ? { choices, draft: draftFor(fen(), choices[0].move) } : null
  }

  function draftFor(position: string, move: string): BookEntryDraft & { name: string } {
    // bookResult belongs to the shown position. A draft for another one must not take over its
    // score or memo, so it gets no answer at all.
    const isShown = bookFenKey(position) === bookFenKey(bookFen.value)
    const answer = isShown ? bookResult.value : null
    const draft = bookEntryDraft(move, answer, orNone(options.getEngineLines))
    return { ...draft, name: nameOf(position, move) }
  }

  async function save(entry: BookEntry): Promise<{ ok: boolean }> {
    // REFUSED stands for a missing store. A failure inside putBookMove still rejects, and the
    // caller has to handle it.
    return bookStore.value?.putBookMove(entry) ?? REFUSED
  }

  async function toggle({ move, own }: BookMove): Promise<{ ok: boolean }> {
    // Only a move with an entry of its own can be switched; there is nothing to write back for the
    // others.
    if (!own) return REFUSED
    const { score, memo, valid } = own
    // Writes the whole entry again with valid turned round: false becomes true, while true or
    // undefined becomes false.
    return save({ fen: fen(), move, score, memo, valid: valid === false })
  }

  async function remove({ move }: BookMove): Promise<{ ok: boolean }> {
    return bookStore.value?.deleteBookMove({ fen: fen(), move }) ?? REFUSED
  }

  /** "skip": somebody else has to find the move. "waiting": an answer may still come. */
  function tryBookAutoMove(): 'skip' | 'waiting' | 'moved' {
    const store = bookStore.value
    if (!store?.hasActiveBooks) return 'skip'
    const game = options.getGame()
    const settings = normalizeBookSettings(options.getThinkingSettings().book)
    if (!bookAutoMoveAllowed(settings, countPlies(game.moveTree))) return 'skip'

    // Taken before the move is played. The name, the side and the score below all refer to this
    // position, and the game has moved on by then.
    const position = game.getFen()
    const answer = store.cachedLookup(position)
    if (answer === undefined) {
      const isWorthWaiting = noteWait(position)
      // Asked for even when patience has run out, so that the answer is at hand if the position
      // comes up again.
      store.lookup(position)
      return isWorthWaiting ? 'waiting' : 'skip'
    }
    if (!answer?.hit) return 'skip'
    const banned = options.getBanMoves()
    const candidates = filterBookMoves(answer.moves, settings).filter(
      ({ move }) => !banned.includes(move),
    )
    const choice = pickBookMove(candidates, settings.auto_move)
    // A refused move ends here, before a thinking row is written for something that was never
    // played.
    if (!choice || !options.makeMoveByString(choice.move)) return 'skip'

    const side = fenToTurn(position)
    const boardSide = options.getBoardSide()
    options.pushThinkingDetail({
      type: 'book',
      board_side: boardSide,
      side,
      move_side: side,
      pv: choice.move,
      pvChn: nameOf(position, choice.move),
      score: orientScore({ cp: choice.score }, side, boardSide === 'b'),
      book: choice.primary,
    })
    // Delayed by a tick, so that watchers of the new position run before the engine is told to
    // look again.
    void nextTick(options.syncEngine)
    return 'moved'
  }

  function noteWait(position: string): boolean {
    const key = bookFenKey(position)
    // The first request sets the time and later ones keep it: asked at 1000, a position is worth
    // waiting for until 2500 and no longer at 2501. It is read before the map may be cleared, so
    // the current position keeps its start.
    const since = wantedSince.get(key) ?? performance.now()
    if (wantedSince.size > MOST_WAITS) wantedSince.clear()
    wantedSince.set(key, since)
    return performance.now() - since <= PATIENCE_MS
  }

  return {
    bookStore,
    bookFeatureOn,
    bookHasBooks,
    bookHasActive,
    bookFen,
    bookResult,
    bookRows,
    bookDisabledRows,
    bookEdit,
    bookArrows,
    bookHoverMove,
    setBookHover,
    setBookRegionHover,
    refreshBookPosition,
    tryBookAutoMove,
    bookMarkOf,
  }
}

/** What can't be read now is asked for again with the next change. */
function orNone<Item>(read: () => readonly Item[]): readonly Item[] {
  try {
    return read()
  } catch {
    return []
  }
}
