import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { ArchiveEntry } from '@/core/archive/openArchive'

export type ArchiveUse = 'skins' | 'records'

/** A game file from an archive, as the library's import takes it. */
export interface ArchiveRecordFile {
  name: string
  /** Outermost first, from a folder named after the archive. */
  directories: string[]
  file: File
  read: () => Promise<File>
}

interface ArchiveChoice {
  /** How many games the archive holds. */
  records: number
  resolve: (use: ArchiveUse | null) => void
}

/** What the host component of archive imports shows: a question, or an import dialog with its files. */
export const useArchiveImportStore = defineStore('archiveImport', () => {
  /** The host is loaded with the first use, and stays. */
  const mounted = ref(false)
  /** One archive is handled at a time. */
  const busy = ref(false)
  const choice = shallowRef<ArchiveChoice | null>(null)
  const skinFiles = shallowRef<ArchiveEntry[] | null>(null)
  const recordEntries = shallowRef<ArchiveRecordFile[] | null>(null)

  /** Asks what an archive with both is imported as; null when the user doesn't choose. */
  function askChoice(records: number): Promise<ArchiveUse | null> {
    mounted.value = true
    return new Promise((resolve) => {
      choice.value = { records, resolve }
    })
  }

  function answerChoice(use: ArchiveUse | null = null): void {
    const asked = choice.value
    choice.value = null
    asked?.resolve(use)
  }

  function openSkins(files: ArchiveEntry[]): void {
    mounted.value = true
    skinFiles.value = files
  }

  function openRecords(entries: ArchiveRecordFile[]): void {
    mounted.value = true
    recordEntries.value = entries
  }

  return {
    mounted,
    busy,
    choice,
    skinFiles,
    recordEntries,
    askChoice,
    answerChoice,
    openSkins,
    openRecords,
  }
})
