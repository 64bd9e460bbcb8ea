import { shallowRef } from 'vue'

export interface Question {
  title: string
  message?: string
  /** The address of a picture that it is about. */
  picture?: string
  /** Names what will be done, such as "Delete". */
  confirmText?: string
  /** Names something else that can be done instead. */
  otherText?: string
  cancelText?: string
  /** Something will be lost. */
  danger?: boolean
  /** It only tells something, so there is nothing to cancel. */
  notice?: boolean
}

export type Answer = 'confirm' | 'other' | 'cancel'

/** The question that the user is looking at; the page's root shows it. */
export const openQuestion = shallowRef<{ question: Question; answer: (answer: Answer) => void }>()

/**
 * Asks the user and waits for the answer. A question that is still open counts as cancelled. So does one that the
 * user leaves by "back".
 */
export function answerTo(question: Question): Promise<Answer> {
  openQuestion.value?.answer('cancel')
  return new Promise((resolve) => {
    const cancel = () => answer('cancel')
    function answer(choice: Answer): void {
      window.removeEventListener('popstate', cancel)
      openQuestion.value = undefined
      resolve(choice)
    }
    window.addEventListener('popstate', cancel)
    openQuestion.value = { question, answer }
  })
}

/** Asks the user, and returns whether they agreed. */
export async function confirmed(question: Question): Promise<boolean> {
  return (await answerTo(question)) === 'confirm'
}
