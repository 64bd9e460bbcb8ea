import { type DialogOptions, showConfirmDialog } from 'vant'

/** Asks the user, and answers whether they agreed. */
export function confirmed(question: DialogOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const refuse = () => resolve(false)
    // The kit closes its dialogs on "back" without an answer.
    window.addEventListener('popstate', refuse, { once: true })
    showConfirmDialog(question)
      .then(() => resolve(true), refuse)
      .finally(() => window.removeEventListener('popstate', refuse))
  })
}
