import { type DialogOptions, showConfirmDialog } from 'vant'

/** Asks the user, and answers whether they agreed. */
export function confirmed(question: DialogOptions): Promise<boolean> {
  return showConfirmDialog(question).then(
    () => true,
    () => false,
  )
}
