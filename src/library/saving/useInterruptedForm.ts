import { onMounted, onScopeDispose } from 'vue'
import { isJsonObject } from '@/core/records/jsonValue'
import { keepInTab, takeFromTab } from '@/services/tabNotes'
import type { RecordForm, RecordInfo } from './recordForm'

const KEY = 'QIVORA_SAVE_FORM'

interface OpenForm {
  /** Tells the game that the form is about. */
  game: string
  form: RecordForm
  /** What it was filled with. */
  known: RecordInfo | null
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
    keepInTab(KEY, open)
    isKept = open !== null
  }

  onMounted(() => document.addEventListener('visibilitychange', followPage))
  onScopeDispose(() => document.removeEventListener('visibilitychange', followPage))
}

/** Null where nothing waits, or something about another game. */
export function takeInterruptedForm(nameGame: () => string): OpenForm | null {
  const kept = takeFromTab(KEY)
  return isOpenForm(kept) && kept.game === nameGame() ? kept : null
}

// Only this file writes it.
const isOpenForm = (value: unknown): value is OpenForm =>
  isJsonObject(value) && 'form' in value && 'known' in value
