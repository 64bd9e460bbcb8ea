import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { recordToInfo } from '@/core/records/fileInfo'
import type { DescribedGame } from '../sharing/downloadGame'
import type { LoadedRecord } from './exportLoader'

/** An export stops at a game that can't be read: without it the file would pass for whole. */
export function readGame(record: LoadedRecord): DescribedGame {
  const root = moveTreeFromContent(record.content)
  if (!root) throw new Error(`Invalid game: ${record.title || record.id}`)
  return { root, info: recordToInfo(record) }
}
