/*
 * Loads the stored draft into a reactive object and writes it back once the user pauses. A change
 * restarts the one shared timer, while hiding the page or unmounting the component saves at once
 * what still waits. It has to be called during a component's setup, because it registers lifecycle
 * hooks.
 */
import { onBeforeUnmount, onMounted, reactive, watch } from 'vue'
import { isJsonObject, textOf } from '@/core/records/jsonValue'
import { readStoredJson, removeStored, writeStoredJson } from '@/services/keyValueStorage'

const DRAFT_KEY = 'feedback.draft'
const SAVE_DELAY_MS = 400
const LONGEST_STORED_TEXT = 4000
const LONGEST_STORED_CONTACT = 200

/** What the user writes, kept on the device until it is sent. */
export function useFeedbackDraft() {
  const draft = reactive(readDraft())
  let timer: ReturnType<typeof setTimeout> | undefined

  watch(draft, () => {
    clearTimeout(timer)
    timer = setTimeout(save, SAVE_DELAY_MS)
  })
  onMounted(() => window.addEventListener('pagehide', flush))
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', flush)
    flush()
  })

  function flush(): void {
    // save() resets the timer, so undefined means that nothing waits and an untouched draft is not
    // written again.
    if (timer !== undefined) save()
  }

  function save(): void {
    clearTimeout(timer)
    timer = undefined
    // White space alone counts as no draft; the entry then goes, and the stored includeCtx with
    // it.
    if (draft.text.trim() || draft.contact.trim()) writeStoredJson(DRAFT_KEY, draft)
    else removeStored(DRAFT_KEY)
  }

  function dropDraft(): void {
    draft.text = ''
    draft.contact = ''
    save()
  }

  return { draft, dropDraft }
}

function readDraft() {
  const stored = readStoredJson(DRAFT_KEY)
  const { text, contact, includeCtx } = isJsonObject(stored) ? stored : {}
  return {
    text: textOf(text).slice(0, LONGEST_STORED_TEXT),
    contact: textOf(contact).slice(0, LONGEST_STORED_CONTACT),
    includeCtx: includeCtx !== false,
  }
}
