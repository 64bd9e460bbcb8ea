import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { CblBook } from '@/core/formats/cblBook'
import type { ExternalFile } from './externalFile'

/** The file of this device that holds the game on the board. */
export type ExternalRecordSource = ExternalFile & {
  /** What the file holds; a single game is a book of one. */
  book: CblBook
  /** The board's game in it. */
  index: number
  /** Tells whoever keeps the book what the file holds from now on. */
  onSaved: (book: CblBook, revision: string, file: File) => void
}

/** Links the board to a file. Each game on the board has a source object of its own, or none. */
export const useExternalRecordStore = defineStore('externalRecord', () => {
  const source = shallowRef<ExternalRecordSource | null>(null)

  function attach(next: ExternalRecordSource | null): void {
    source.value = next && { ...next }
  }

  return { source, attach, clear: () => attach(null) }
})
