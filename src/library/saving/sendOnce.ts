import type { RecordContent } from '@/core/records/gameRecord'
import { isJsonObject, textOf } from '@/core/records/jsonValue'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { holdsTree } from '@/core/tree/treeSnapshot'
import { newClientId } from '@/services/randomRef'
import { isUnanswered } from '@/services/records/libraryError'
import { keepInTab, readFromTab } from '@/services/tabNotes'

const KEY = 'QIVORA_SENT_RECORD'

/** A new record whose answer hasn't come. The server may have it. */
interface SentRecord {
  clientId: string
  moveTree: string
}

let sent: SentRecord | null = null

/**
 * Sends a new record. Who saves the game again because the answer got lost, or the page was loaded anew before it came,
 * still makes one record, even if the game has gone on.
 */
export async function sendOnce<Answer>(
  content: RecordContent | undefined,
  send: (clientId: string) => Promise<Answer>,
): Promise<Answer> {
  const clientId = findSent(content) ?? newClientId()
  noteSent(content ? { clientId, moveTree: content.moveTree } : null)
  try {
    const answer = await send(clientId)
    noteSent(null)
    return answer
  } catch (error) {
    if (!isUnanswered(error)) noteSent(null)
    throw error
  }
}

/** Another game may begin with the same moves, and is to be a record of its own. */
export const forgetSent = () => noteSent(null)

function findSent(content: RecordContent | undefined): string | null {
  const last = sent ?? readSent()
  const before = moveTreeFromContent(last)
  const now = moveTreeFromContent(content)
  return last && before && now && holdsTree(now, before) ? last.clientId : null
}

/** The tab keeps it for the next page. */
function noteSent(record: SentRecord | null): void {
  sent = record
  keepInTab(KEY, record)
}

function readSent(): SentRecord | null {
  const stored = readFromTab(KEY)
  if (!isJsonObject(stored)) return null
  return { clientId: textOf(stored.clientId), moveTree: textOf(stored.moveTree) }
}
