import type { KestruneInfo } from '@/core/kestrune/info'
import type { PlainMoveNode } from '@/core/types'

/** What a book says about itself. `other` exists in version 2 only. */
export interface CblBookInfo {
  name?: string
  from?: string
  creator?: string
  creatoremail?: string
  createtime?: string
  modifytime?: string
  remark?: string
  other?: string
}

/** The fields behind `KestruneInfo` come from version 2 books. */
export interface CblGameInfo extends KestruneInfo {
  /** 1 to 4. */
  type?: number
  /** Number of the start position's ply, from 1. */
  start?: number
  from?: string
  other?: string
  remarkmail?: string
  authormail?: string
  createtime?: string
  modifytime?: string
}

export interface CblGame {
  info: CblGameInfo
  /** null for a game that is too long, or that an old book holds unreadably. */
  node: PlainMoveNode | null
}

export interface CblAttachment {
  name: string
  bytes: Uint8Array
  /** Its directory entry, as it stood in the file. */
  directory: Uint8Array
}

/**
 * A book of games. A book that was read remembers its file, and so does each of its games, by
 * identity: keep them out of reactive state, and make a new object for a changed game.
 */
export interface CblBook {
  info: CblBookInfo
  books: CblGame[]
  attachments?: CblAttachment[]
}
