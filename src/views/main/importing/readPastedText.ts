import { ValidateFen } from '@/core/board/position'
import { type ReadRecord, readTextRecords } from '@/core/formats/readRecordFile'

export type PastedText =
  /** A game of the library, or one that somebody shares. */
  | { kind: 'address'; path: string }
  /** A position, with moves behind it where a link names some. */
  | { kind: 'position'; fen: string }
  | { kind: 'record'; record: ReadRecord }

const GAME_PATH = /^(?:game|r|c|all|u)\//

/**
 * Finds a game in what somebody pastes: a link of this application, or a record in any form; null where
 * there is none. Throws what `readTextRecords` throws.
 */
export function readPastedText(pasted: string): PastedText | null {
  const text = pasted.trim()
  const path = pathOfAppLink(text)
  if (path !== null && GAME_PATH.test(path)) return { kind: 'address', path: `/${path}` }
  const fen = path === null ? text : decode(path.split('?', 1)[0])
  const isPosition = ValidateFen(fen)
  if (path !== null && isPosition) return { kind: 'position', fen }
  const record = readTextRecords(fen)
  if (record) return { kind: 'record', record }
  return isPosition ? { kind: 'position', fen } : null
}

/** What stands after "#/", whatever the site: links outlive addresses. */
function pathOfAppLink(text: string): string | null {
  if (!text.includes('#/')) return null
  try {
    const { hash } = new URL(text)
    return hash.startsWith('#/') ? hash.slice(2) : null
  } catch {
    return null
  }
}

function decode(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}
