/*
 * Settles on one study collection and asks the user only when there are several. The question and
 * the function that resolves its promise sit together in one ref; the sheet's options and
 * visibility derive from that ref, and an answer empties it.
 */
import { computed, shallowRef } from 'vue'
import type { Collection } from '@/core/records/collection'
import { translate } from '@/locales'
import { readStoredText, writeStoredText } from '@/services/keyValueStorage'
import { collectionTitle } from '@/services/records/collectionTitle'
import { useLibraryStore } from '@/stores/library'

const LAST_NOTEBOOK_KEY = 'QIVORA_STUDY_COLLECTION'

/** Which mistake book a card goes into: the only one, a new one, or the one that the user picks. */
export function useNotebookChoice() {
  const library = useLibraryStore()
  const question = shallowRef<{
    notebooks: readonly Collection[]
    /** These have the card already. */
    holding: ReadonlySet<string>
    answer: (notebook: Collection | null) => void
  } | null>(null)

  const notebookOptions = computed(() => {
    if (!question.value) return []
    const { notebooks, holding } = question.value
    const last = readStoredText(LAST_NOTEBOOK_KEY)
    const isLast = ({ id }: Collection) => id === last
    // The sort is stable, so only the last used notebook moves: with b used last, a, b, c becomes
    // b, a, c.
    return notebooks
      .toSorted((a, b) => Number(isLast(b)) - Number(isLast(a)))
      .map((notebook) => {
        const tags = [
          isLast(notebook) && translate('gui.study.lastUsed'),
          holding.has(notebook.id) && translate('gui.study.alreadyIn'),
        ]
        const tag = tags.filter(Boolean).join(' · ')
        return { value: notebook.id, text: collectionTitle(notebook), tag }
      })
  })

  /** null when the user thought better of it. */
  async function chooseNotebook(holding: ReadonlySet<string>): Promise<Collection | null> {
    // Without the loaded list, an existing notebook would look like none and another would be
    // created.
    await library.ensureCollectionsLoaded()
    const notebooks = library.collections.filter(({ kind }) => kind === 'study')
    if (notebooks.length === 0) {
      const title = translate('gui.study.defaultFolderName')
      return library.createCollection({ title, kind: 'study' }, 'cloud')
    }
    if (notebooks.length === 1) return notebooks[0]
    const chosen = await new Promise<Collection | null>((answer) => {
      question.value = { notebooks, holding, answer }
    })
    // Only a pick out of several is remembered; a single or a new notebook leaves the stored id
    // alone.
    if (chosen) writeStoredText(LAST_NOTEBOOK_KEY, chosen.id)
    return chosen
  }

  function answerNotebook(id: string | null): void {
    // Emptied before the promise resolves, so when the sheet then reports that it closed, there is
    // no question left and that second call does nothing.
    const asked = question.value
    question.value = null
    asked?.answer(asked.notebooks.find((notebook) => notebook.id === id) ?? null)
  }

  const showNotebookSheet = computed({
    get: () => question.value !== null,
    set: (show) => {
      // Closing the sheet without a pick answers null, which keeps chooseNotebook from waiting
      // forever.
      if (!show) answerNotebook(null)
    },
  })

  return { chooseNotebook, answerNotebook, notebookOptions, showNotebookSheet }
}
