import { onBeforeUnmount, onMounted } from 'vue'

/** A note that is being typed, and the move that it is about. */
export interface TypedNote {
  moveId: string
  name: string
  text: string
}

export interface NoteField {
  /** Null while nobody types. */
  getTyped: () => TypedNote | null
  goOn: (note: TypedNote) => void
}

let interrupted: TypedNote | null = null
const forget = () => void (interrupted = null)

/**
 * A phone that is turned gives the panels other places, and the first move of a game another panel. A note that is
 * being typed goes on there.
 */
export function useInterruptedNote({ getTyped, goOn }: NoteField): void {
  onBeforeUnmount(() => {
    interrupted = getTyped() ?? interrupted
    // Whoever does something else first has stopped typing, and may open a panel of another game.
    window.addEventListener('pointerdown', forget, { once: true, capture: true })
  })
  onMounted(() => {
    if (interrupted) goOn(interrupted)
    forget()
  })
}
