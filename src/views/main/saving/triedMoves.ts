import { isRecordContent, type RecordContent } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { useAuthStore } from '@/stores/auth'

/**
 * The few moves that were tried on somebody else's game. The device keeps the own game meanwhile, so only this tab has
 * them, for the case that its page is loaded again.
 */
const KEY = 'QIVORA_TRIED_MOVES'

export interface TriedMoves {
  /** The record on which they were tried. */
  id: string
  /** The user who tried them. Nobody else who signs in is shown them. */
  owner?: string
  /** Its game, with them. */
  content: RecordContent
}

export function keepTriedMoves(tried: TriedMoves | null): void {
  try {
    const owner = useAuthStore().user?.id
    if (tried) sessionStorage.setItem(KEY, JSON.stringify({ ...tried, owner }))
    else sessionStorage.removeItem(KEY)
  } catch (error) {
    console.warn('[game] The moves on the shared game are only kept by the page', error)
  }
}

export function readTriedMoves(): TriedMoves | null {
  try {
    const tried: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? 'null')
    if (!isTriedMoves(tried)) return null
    const { user } = useAuthStore()
    return tried.owner && user && tried.owner !== user.id ? null : tried
  } catch {
    return null
  }
}

const isTriedMoves = (value: unknown): value is TriedMoves =>
  isJsonObject(value) && typeof value.id === 'string' && isRecordContent(value.content)
