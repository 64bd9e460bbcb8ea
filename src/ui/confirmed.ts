import { type DialogOptions, showConfirmDialog } from 'vant'

/** Asks the user, and answers whether they agreed. The keyboard's focus goes back to where it was. */
export function confirmed(question: DialogOptions): Promise<boolean> {
  const before = document.activeElement
  return new Promise((resolve) => {
    function end(isAgreed: boolean): void {
      window.removeEventListener('popstate', refuse)
      if (before instanceof HTMLElement) before.focus({ preventScroll: true })
      resolve(isAgreed)
    }
    const refuse = () => end(false)
    // The kit closes its dialogs on "back" without an answer.
    window.addEventListener('popstate', refuse)
    showConfirmDialog(question).then(() => end(true), refuse)
  })
}
