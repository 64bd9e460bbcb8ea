import { onMounted, onScopeDispose } from 'vue'
import { isJsonObject } from '@/core/records/jsonValue'
import { useAuthStore } from '@/stores/auth'
import type { RecordForm } from './recordForm'

const KEY = 'QIVORA_SAVE_FORM'

interface OpenForm {
  /** Tells the game that the form is about. */
  game: string
  form: RecordForm
}

/**
 * The session may end while somebody describes a game, and the login takes the place of the page. What
 * was typed waits in this tab until the same game is described again.
 */
export function useInterruptedForm(readOpenForm: () => OpenForm | null) {
  const auth = useAuthStore()

  function keepForm(): void {
    const open = auth.isLoggedIn ? null : readOpenForm()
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
