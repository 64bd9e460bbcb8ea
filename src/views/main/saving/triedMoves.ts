import { isRecordContent, type RecordContent } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { keepInTab, readFromTab } from '@/services/tabNotes'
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
  keepInTab(KEY, tried && { ...tried, owner: useAuthStore().user?.id })
}

export function readTriedMoves(): TriedMoves | null {
  const tried = readFromTab(KEY)
  return isTriedMoves(tried) && !useAuthStore().isOthers(tried.owner) ? tried : null
}

const isTriedMoves = (value: unknown): value is TriedMoves =>
  isJsonObject(value) && typeof value.id === 'string' && isRecordContent(value.content)
