import { nextTick, onScopeDispose, shallowRef, watch } from 'vue'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { EngineScore } from '@/core/evaluation/score'
import { countPlies } from '@/core/tree/treeWalk'
import type { Side } from '@/core/types'
import { i18n } from '@/locales'
import { HttpError } from '@/services/httpRequest'
import { useNetStore } from '@/stores/net'
import { useSettingsStore } from '@/stores/settings'
import { ChessDB } from './chessDb'
import type { ChessDbResult } from './cloudAnswer'
import { chooseCloudMove, cloudScoreFor, mayPlayCloudMove, toEngineScore } from './cloudAutoMove'

const QUERY_GAP_MS = 150
const PROBE_GAP_MS = 5000
const RETRY_MS = 10_000
/** So long the engine waits for the database's move. */
const PATIENCE_MS = 2000

/** A move that was played out of the cloud database, for the list of what the engine thought. */
export interface CloudThinkingRow {
  type: 'chessdb'
  board_side: Side
  side: Side
  move_side: Side
  pv: string
  pvChn: string
  /** From the view of the side at the bottom of the board. */
  score: EngineScore
}

export interface CloudLookupOptions {
  getGame: () => Xiangqi | null
  isFlipped: () => boolean
  getBanMoves: () => readonly string[]
  /** Answers whether the move was legal and is played. */
  playMove: (move: string) => boolean
  showRow: (row: CloudThinkingRow) => void
  /** The opening book is about the same position. */
  refreshBookPosition: () => void
  /** Looks what the engine should do now. */
  syncEngine: () => void
}

/** Asks the cloud database about the position on the board, and lets it play in the engine's place. */
export function useCloudLookup(options: CloudLookupOptions) {
  const { thinkingSettings } = useSettingsStore()
  const net = useNetStore()
  /** The answer about the position on the board; null before there is any. */
  const chessdbResult = shallowRef<ChessDbResult | null>(null)
  let shownFen = ''

  const records = new Map<string, ChessDbResult>()
  /** Since when the engine waits for an answer, by position. */
  const wantedSince = new Map<string, number>()
  let queriedAt = -Infinity
  let probedAt = -Infinity
  let deferral: ReturnType<typeof setTimeout> | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  onScopeDispose(() => {
    clearTimeout(deferral)
    clearTimeout(retry)
    shownFen = ''
  })
  watch(() => net.online, queryChessDb)
  // Answers name their moves in the language in which they were asked for.
  watch(i18n.global.locale, () => {
    records.clear()
    queryChessDb()
  })

  function queryChessDb(): void {
    clearTimeout(retry)
    options.refreshBookPosition()
    const game = options.getGame()
    if (!thinkingSettings.chessdb.query || !game) return
    const fen = game.getFen()
    const known = records.get(fen)
    // Another position's moves would be taken for this one's. A passing answer to this one may stay.
    if (known || fen !== shownFen) chessdbResult.value = known ?? null
    shownFen = fen
    if (known) return
    const pause = queriedAt + QUERY_GAP_MS - performance.now()
    if (pause > 0) {
      deferral ??= setTimeout(queryLater, pause)
      return
    }
    const show = showFor(game)
    if (net.online) {
      queriedAt = performance.now()
      void ask(fen, show)
    } else {
      void askCache(game, fen, show)
      probeNetwork()
    }
  }

  /** Whatever position stands on the board by then. */
  function queryLater(): void {
    deferral = undefined
    queryChessDb()
  }

  /** Shows answers for as long as the game stands where it does now. */
  function showFor(game: Xiangqi): (answer: ChessDbResult) => void {
    const position = game.getFenWithMove()
    return (answer) => {
      if (options.getGame()?.getFenWithMove() === position) chessdbResult.value = answer
    }
  }

  async function ask(fen: string, show: (answer: ChessDbResult) => void): Promise<void> {
    try {
      const answer = await ChessDB.queryFen(fen, i18n.global.locale.value)
      const isPassing = answer.msg === 'rate_limit' || answer.msg === 'offline'
      if (isPassing) wantedSince.set(fen, -Infinity)
      else records.set(fen, answer)
      show(answer)
      if (answer.msg === 'rate_limit') askAgain(fen)
    } catch (error) {
      wantedSince.set(fen, -Infinity)
      const hasReply = error instanceof HttpError && error.response
      if (!hasReply) net.reportNetworkError()
      // The database behind the server had no time, or the network is back before it counts as lost.
      askAgain(fen)
    }
  }

  /** Whoever stays at the position would wait in vain. */
  function askAgain(fen: string): void {
    if (fen !== shownFen) return
    clearTimeout(retry)
    retry = setTimeout(queryChessDb, RETRY_MS)
  }

  async function askCache(
    game: Xiangqi,
    fen: string,
    show: (answer: ChessDbResult) => void,
  ): Promise<void> {
    show({ msg: 'offline', side: game.turn })
    const answer = await ChessDB.cachedFen(fen, i18n.global.locale.value)
    if (!answer) return
    records.set(fen, answer)
    show(answer)
  }

  function probeNetwork(): void {
    const now = performance.now()
    if (now - probedAt < PROBE_GAP_MS) return
    probedAt = now
    void net.probeNow()
  }

  /** "skip": the engine has to find the move. "waiting": an answer may still come. */
  function tryChessDbAutoMove(): 'skip' | 'waiting' | 'moved' {
    const game = options.getGame()
    const { chessdb } = thinkingSettings
    if (!game) return 'skip'
    const fen = game.getFen()
    const plies = countPlies(game.moveTree)
    if (!mayPlayCloudMove(chessdb, fen, plies)) return 'skip'

    const answer = records.get(fen)
    if (!answer) return isWorthWaiting(fen) ? 'waiting' : 'skip'
    const choice = chooseCloudMove(answer, chessdb, plies, options.getBanMoves())
    if (!choice || !options.playMove(choice.move)) return 'skip'

    const boardSide = options.isFlipped() ? 'b' : 'w'
    options.showRow({
      type: 'chessdb',
      board_side: boardSide,
      side: answer.side,
      move_side: answer.side,
      pv: choice.move,
      pvChn: choice.chn_move_name,
      score: toEngineScore(cloudScoreFor(boardSide, answer.side, choice)),
    })
    void nextTick(options.syncEngine)
    return 'moved'
  }

  function isWorthWaiting(fen: string): boolean {
    if (!net.online || ChessDB.isRateLimited()) return false
    const since = wantedSince.get(fen) ?? performance.now()
    wantedSince.set(fen, since)
    return performance.now() - since <= PATIENCE_MS
  }

  return { chessdbResult, queryChessDb, tryChessDbAutoMove }
}
