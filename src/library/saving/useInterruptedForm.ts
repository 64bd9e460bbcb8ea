import { onMounted, onScopeDispose } from 'vue'
import { isJsonObject } from '@/core/records/jsonValue'
import type { RecordForm } from './recordForm'

const KEY = 'QIVORA_SAVE_FORM'

interface OpenForm {
  /** Tells the game that the form is about. */
  game: string
  form: RecordForm
}

/**
 * The login may take the place of the page while somebody describes a game, or a phone ends it while they
 * look up a name. What was typed waits in this tab until the same game is described again.
 */
export function useInterruptedForm(readOpenForm: () => OpenForm | null) {
  function keepForm(): void {
    const open = readOpenForm()
    if (!open) return
    try {
      sessionStorage.setItem(KEY, JSON.stringify(open))
    } catch (error) {
      console.warn('[library] What was typed about the game is not kept', error)
    }
  }

  onMounted(() => window.addEventListener('pagehide', keepForm))
  onScopeDispose(() => window.removeEventListener('pagehide', keepForm))
}

/** Null where nothing waits, or something about another game. */
export function takeInterruptedForm(nameGame: () => string): RecordForm | null {
  try {
    const text = sessionStorage.getItem(KEY)
    if (text === null) return null
    sessionStorage.removeItem(KEY)
    const kept: unknown = JSON.parse(text)
    return isOpenForm(kept) && kept.game === nameGame() ? kept.form : null
  } catch {
    return null
  }
}

// Only this file writes it.
const isOpenForm = (value: unknown): value is OpenForm => isJsonObject(value) && 'form' in value
