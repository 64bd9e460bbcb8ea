import { onBeforeUnmount, onMounted } from 'vue'

export interface NoteField {
  getMoveId: () => string
  isTyping: () => boolean
  goOn: () => void
}

let interrupted: string | null = null

/** A phone that is turned gives the panels other places. A note that is being typed goes on there. */
export function useInterruptedNote({ getMoveId, isTyping, goOn }: NoteField): void {
  onBeforeUnmount(() => {
    if (isTyping()) interrupted = getMoveId()
  })
  onMounted(() => {
    if (interrupted === getMoveId()) goOn()
    interrupted = null
  })
}
