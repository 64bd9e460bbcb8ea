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
  let isKept = false

  /** A phone only covers the page at first, and tells it nothing when it ends it later. */
  function followPage(): void {
    const open = document.visibilityState === 'hidden' ? readOpenForm() : null
    if (!open && !isKept) return
    try {
      if (open) sessionStorage.setItem(KEY, JSON.stringify(open))
      else sessionStorage.removeItem(KEY)
      isKept = open !== null
    } catch (error) {
      console.warn('[library] What was typed about the game is not kept', error)
    }
  }

  onMounted(() => document.addEventListener('visibilitychange', followPage))
  onScopeDispose(() => document.removeEventListener('visibilitychange', followPage))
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
