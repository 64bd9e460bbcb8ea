/*
 * Looks up the known moves of a position and turns the database's plain text into moves with names
 * in the user's language. A question goes to the cache first, and reaches the network only when
 * the page is online and no pause is running. A reply is then read, and put in the cache if it has
 * a form worth keeping. The end of the pause and the length of the next one are shared by all
 * callers for as long as the page lives.
 */
import { getLocalMoveName } from '@/core/board/moveNames'
import { isMoveText } from '@/core/board/moves'
import { fenToTurn } from '@/core/board/position'
import { HttpError, sendRequest } from '@/services/httpRequest'
import { platform } from '@/services/platform'
import { useNetStore } from '@/stores/net'
import type { ChessDbResult, CloudMove, CloudMoveType, CloudRefusal } from './cloudAnswer'
import { readCloudCache, writeCloudCache } from './cloudCache'
import { type CachedAnswer, encodeCloudCacheValue } from './cloudCacheValue'

/** Fixed when the application is built; the application's own server passes the question on. */
const ADDRESS: string = import.meta.env.VITE_CHESSDB_URL ?? `${platform.API_BASE}/chessdb.php`
const TIMEOUT_MS = 10_000

const FIRST_PAUSE_MS = 10_000
const LONGEST_PAUSE_MS = 60_000

const DEFAULT_LANGUAGE = 'zh-CN'
/** Marks moves out of endgame tables. */
const TABLE_NOTE = '-M-'

/**
 * Only what the server itself may reply; "offline" and "rate_limit" are decided here.
 */
const REFUSALS: readonly CloudRefusal[] = ['invalid board', 'unknown', 'checkmate', 'stalemate']

/**
 * In milliseconds, as Date.now counts; 0 means that no pause has been set yet.
 */
let pausedUntil = 0
let nextPauseMs = FIRST_PAUSE_MS

/** The cloud database of openings and endgames, behind a cache of its answers. */
export const ChessDB = { queryFen, cachedFen, isRateLimited }

/** Rejects when the request fails. */
async function queryFen(fen: string, language = DEFAULT_LANGUAGE): Promise<ChessDbResult> {
  const side = fenToTurn(fen)
  // Comes before both checks below, so that known positions are answered offline and during a
  // pause too.
  const cached = await cachedFen(fen, language)
  if (cached) return cached
  if (!useNetStore().online) return { msg: 'offline', side }
  if (isRateLimited()) return { msg: 'rate_limit', side }

  const reply = await request(fen)
  // Has to be caught before the reply is read, where it would count as no answer and reject.
  if (reply.includes('rate limit exceeded')) {
    // Uses the present length before the next line doubles it, so the first pause lasts 10 seconds
    // and the second 20.
    pausedUntil = Date.now() + nextPauseMs
    nextPauseMs = Math.min(LONGEST_PAUSE_MS, nextPauseMs * 2)
    return { msg: 'rate_limit', side }
  }
  const answer = readReply(reply, fen, language)
  // Other refusals, such as "checkmate", leave the length as it is.
  if (answer.msg === '' || answer.msg === 'unknown') nextPauseMs = FIRST_PAUSE_MS
  const value = encodeCloudCacheValue(answer)
  // Not awaited, so the caller gets the answer without waiting for the cache.
  if (value) void writeCloudCache(fen, value)
  return answer
}

/** Asks nobody but the cache. */
async function cachedFen(fen: string, language = DEFAULT_LANGUAGE): Promise<ChessDbResult | null> {
  const answer = await readCloudCache(fen)
  return answer && fromCache(answer, fen, language)
}

function isRateLimited(): boolean {
  return Date.now() < pausedUntil
}

async function request(fen: string): Promise<string> {
  // encodeURI turns the spaces of the position into %20 but leaves its slashes alone.
  const query = `action=queryall&learn=1&showall=0&board=${encodeURI(fen)}`
  const { data } = await sendRequest<string>({
    method: 'GET',
    url: `${ADDRESS}?${query}`,
    timeoutMs: TIMEOUT_MS,
    asText: true,
  })
  // The zero character isn't white space, so trim would leave it, and a refusal would no longer
  // equal its text.
  return data.replace('\0', '').trim()
}

function fromCache(answer: CachedAnswer, fen: string, language: string): ChessDbResult {
  const side = fenToTurn(fen)
  if (answer.msg !== '') return { msg: answer.msg, side, cached: true }
  const moveList = answer.moveList.map((entry) => ({
    ...entry,
    chn_move_name: getLocalMoveName(fen, entry.move, language),
  }))
  return { msg: '', side, moveList, cached: true }
}

function readReply(reply: string, fen: string, language: string): ChessDbResult {
  const side = fenToTurn(fen)
  const msg = REFUSALS.find((refusal) => refusal === reply)
  if (msg) return { msg, side }
  // Entries that are no moves are dropped, so a single readable move is enough for an answer.
  const moveList = reply.split('|').flatMap((entry) => readMove(entry, fen, language) ?? [])
  if (moveList.length > 0) return { msg: '', side, moveList }
  // Some networks put a page of their own in the place of every reply.
  throw new HttpError('ERR_BODY', 'The cloud database gave no answer')
}

/** null for what isn't a move, like the parts of a page. */
function readMove(entry: string, fen: string, language: string): CloudMove | null {
  const fields = new Map(entry.split(',').map(splitField))
  const { move = '', note, score, rank, ...more } = Object.fromEntries(fields)
  if (!isMoveText(move)) return null
  // The further fields come first, so that none of them can replace one that is worked out here. A
  // score that can't be read becomes 0, while rank and note are left out when the reply has none.
  return {
    ...more,
    move,
    score: Number.parseInt(score, 10) || 0,
    ...(rank !== undefined && { rank: Number.parseInt(rank, 10) }),
    ...(note !== undefined && { note, type: typeOf(note) }),
    chn_move_name: getLocalMoveName(fen, move, language),
  }
}

/**
 * Cuts at the first colon only: "winrate:50:1" gives "winrate" and "50:1".
 */
function splitField(field: string): [key: string, value: string] {
  const colon = field.indexOf(':')
  return [field.slice(0, colon), field.slice(colon + 1)]
}

function typeOf(note: string): CloudMoveType {
  return note.includes(TABLE_NOTE) ? 'egtb' : 'normal'
}
