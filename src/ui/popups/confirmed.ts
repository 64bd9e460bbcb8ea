import { shallowRef } from 'vue'

export interface Question {
  title: string
  message?: string
  /** The address of a picture that it is about. */
  picture?: string
  /** Names the deed, such as "Delete". */
  confirmText?: string
  /** Another deed that would do. */
  otherText?: string
  cancelText?: string
  /** Something is gone afterwards. */
  danger?: boolean
  /** It only tells something: there is nothing to refuse. */
  notice?: boolean
}

export type Answer = 'confirm' | 'other' | 'cancel'

/** The question that the user is looking at; the page's root shows it. */
export const openQuestion = shallowRef<{ question: Question; answer: (answer: Answer) => void }>()

/** A question that is still open counts as cancelled, and so does one that the user steps back from. */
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

/** Asks the user, and answers whether they agreed. */
export async function confirmed(question: Question): Promise<boolean> {
  return (await answerTo(question)) === 'confirm'
}
