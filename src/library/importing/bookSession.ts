import { shallowRef } from 'vue'
import type { CblBook } from '@/core/formats/cblBook'
import type { ExternalFile } from '../files/externalFile'

/** What was chosen in the list of a book's games. */
export interface BookSelection {
  /** Indices of games. */
  selected: number[]
  query: string
}

/** A book of games that is open at the board. Keep it out of deep reactive state: a book is known by identity. */
export interface BookSession {
  file: File
  book: CblBook
  /** Index of the game on the board. */
  reading: number | null
  selection?: BookSelection
  /** The chosen games are imported as soon as the book shows. */
  autoImport?: boolean
  /** The file of this device that the book was opened from, to write it back. */
  external?: ExternalFile
}

export const currentBookSession = shallowRef<BookSession | null>(null)

let pending: { session: BookSession; index: number } | null = null

/** Hands a book of the library to the board, which opens the game when it is shown next. */
export function queueBookSession(session: BookSession, index: number): void {
  currentBookSession.value = session
  pending = { session, index }
}

export function takePendingBookSession(): { session: BookSession; index: number } | null {
  const queued = pending
  pending = null
  return queued
}
