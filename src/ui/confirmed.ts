import { type DialogOptions, showConfirmDialog } from 'vant'

/** Asks the user, and answers whether they agreed. */
export function confirmed(question: DialogOptions): Promise<boolean> {
  return new Promise((resolve) => {
    function end(isAgreed: boolean): void {
      window.removeEventListener('popstate', refuse)
      resolve(isAgreed)
    }
    const refuse = () => end(false)
    // The kit closes its dialogs on "back" without an answer.
    window.addEventListener('popstate', refuse)
    showConfirmDialog(question).then(() => end(true), refuse)
  })
}
