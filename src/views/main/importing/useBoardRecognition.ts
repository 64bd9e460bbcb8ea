/*
 * Turns a picture of a board into a position, along two paths that share one recognition step. The
 * first asks whether the game on the board may give way, then opens the position as a game and
 * goes on to editing. The second starts from a file picker and hands only the FEN to the draft
 * being set up. On both, a picture without a position ends the run before anything is loaded.
 */
import { onScopeDispose } from 'vue'
import type { PlainMoveNode } from '@/core/types'
import type { BoardReplacement } from '@/stores/boardGuard'
import { recognizeBoardImage } from './recognizeBoardImage'

export interface BoardRecognitionOptions {
  /** Null when the game on the board stays; else runs what takes its place. */
  confirmReplaceBoard: (
    kind: BoardReplacement,
    again: () => void,
  ) => Promise<((run: () => void) => void) | null>
  openGame: (game: PlainMoveNode) => void
  /** Shows the position to be corrected by hand. */
  startEdit: () => void
  setEditDraft: (fen: string) => void
  setBoardFlip: (view: { flipBoard: boolean }) => void
}

/** Puts the position that a picture shows on the board. */
export function useBoardRecognition(options: BoardRecognitionOptions) {
  const { confirmReplaceBoard, openGame, startEdit, setEditDraft, setBoardFlip } = options
  let picker: HTMLInputElement | undefined
  onScopeDispose(() => picker?.remove())

  async function recognizeAndLoad(image: Blob, prepared = false): Promise<void> {
    const again = () => void recognizeAndLoad(image, prepared)
    const replace = await confirmReplaceBoard('recognize', again)
    // A refusal skips the recognition. The replacement waits for its result, so a picture that
    // shows no position leaves the game in place.
    const found = replace && (await recognizePosition(image, prepared))
    if (!found) return
    replace(() => {
      openGame(found.position)
      setBoardFlip({ flipBoard: found.isFromBlack })
      startEdit()
    })
  }

  /** For the position that is being set up, where no game is at stake. */
  function pickImageForEdit(): void {
    // One input serves all later picks and goes with the scope.
    picker ??= createPicker()
    picker.click()
  }

  function createPicker(): HTMLInputElement {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = 'image/*'
    input.hidden = true
    input.addEventListener('change', () => {
      const image = input.files?.[0]
      // Without this, choosing the same file twice in a row would fire no second change event. The
      // file is read first because clearing the value empties the list.
      input.value = ''
      if (image) void recognizeForEdit(image)
    })
    document.body.append(input)
    return input
  }

  async function recognizeForEdit(image: File): Promise<void> {
    const found = await recognizePosition(image)
    if (!found?.position.fen) return
    setEditDraft(found.position.fen)
    // Only ever turns the board to Black's side; otherwise the current view stays, whereas
    // recognizeAndLoad sets it either way.
    if (found.isFromBlack) setBoardFlip({ flipBoard: true })
  }

  return { recognizeAndLoad, pickImageForEdit }
}

async function recognizePosition(image: Blob, prepared = false) {
  const found = await recognizeBoardImage(image, { prepared })
  if (!found) return null
  const { dataToNode } = await import('@/core/kestrune/text/recordText')
  const position = dataToNode(found.fen)
  return position && { position, isFromBlack: found.perspective === 'b' }
}
