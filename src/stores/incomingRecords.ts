import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

/** Files that the system handed to the application, until the analysis screen takes them. */
export const useIncomingRecordsStore = defineStore('incomingRecords', () => {
  /** Oldest first. */
  const files = shallowRef<readonly File[]>([])

  function enqueue(file: File): void {
    files.value = [...files.value, file]
  }

  function take(): File | undefined {
    const [oldest, ...rest] = files.value
    if (oldest) files.value = rest
    return oldest
  }

  return { files, enqueue, take }
})
