/*
 * Loads the opening book on platforms that offer a store for it, and hands out a ref that is null
 * until then. Loading starts at once and isn't awaited, so callers must cope with null at first,
 * and for good where there is no store or loading fails. The book gets its data through getters,
 * among them the engine's lines for the current position and the positions along the current line.
 */
import { effectScope, shallowRef } from 'vue'
import type { OpeningBook, OpeningBookOptions } from '@/analysis/book/useOpeningBook'
import { defaultFirst, lineThroughNode } from '@/core/tree/treeWalk'
import { i18n } from '@/locales'
import { platform } from '@/services/platform'
import { useSettingsStore } from '@/stores/settings'
import type { LiveInfo } from './engine/useLiveInfo'
import type { GameState } from './game/useGameState'

/** So many moves of a game are looked up: no book reaches further. */
const LINE_MOVES = 60

interface ScreenBookOptions extends Pick<
  OpeningBookOptions,
  'getBanMoves' | 'makeMoveByString' | 'syncEngine'
> {
  state: GameState
  live: Pick<LiveInfo, 'thinkingDetail' | 'showThinkingRow'>
}

/** The opening books of a shell. A browser has none, and doesn't load what consults them. */
export function useScreenBook({ state, live, ...actions }: ScreenBookOptions) {
  const { game, flipBoard } = state
  const { thinkingSettings } = useSettingsStore()
  const openingBook = shallowRef<OpeningBook | null>(null)
  // Created before the first await, while the caller's scope is still active, and so stopped
  // together with it. Effects made after the import would otherwise belong to no scope and outlive
  // the screen.
  const scope = effectScope()
  void load()

  async function load(): Promise<void> {
    const loadStore = platform.loadOpeningBook
    if (!loadStore) return
    try {
      const { useOpeningBook } = await import('@/analysis/book/useOpeningBook')
      const options = {
        ...actions,
        loadStore,
        getGame: () => game,
        getThinkingSettings: () => thinkingSettings,
        pushThinkingDetail: live.showThinkingRow,
        getBoardSide: () => (flipBoard.value ? ('b' as const) : ('w' as const)),
        getLanguage: () => i18n.global.locale.value,
        getNextMoves: () => defaultFirst(game.moveTree).map(({ move }) => move),
        getEngineLines,
        getLinePositions,
      }
      // A scope that was stopped during the import runs nothing and gives undefined. The ref then
      // stays null, and the refresh is skipped.
      openingBook.value = scope.run(() => useOpeningBook(options)) ?? null
      openingBook.value?.refreshBookPosition()
    } catch (error) {
      // A failed import or setup costs only the book: the ref keeps its null and the screen works
      // on.
      console.warn('[book]', error)
    }
  }

  function getEngineLines() {
    const fen = game.getFen()
    // Only the first entry of the thinking detail counts, and an empty detail gives no lines. Rows
    // for another position are dropped, since their moves don't belong to the one on the board.
    const [latest = []] = live.thinkingDetail.value
    return latest.flatMap((row) =>
      row.type === 'engine' && row.fen === fen && row.pvMoves.length > 0
        ? {
            move: row.pvMoves[0],
            score: row.score,
            perspective: row.board_side,
            mover: row.move_side,
          }
        : [],
    )
  }

  function getLinePositions() {
    // One node more than the limit, because a node without a parent made no move and yields
    // nothing: 61 nodes that begin with the root give 60 positions. Each is the one before its
    // move.
    const line = lineThroughNode(game.moveTree).slice(0, LINE_MOVES + 1)
    return line.flatMap(({ parent, moveId, move }) =>
      parent ? { moveId, fen: parent.getFen() ?? '', move } : [],
    )
  }

  return openingBook
}
