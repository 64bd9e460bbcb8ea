import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { failureText, isUnanswered } from '@/services/records/libraryError'

/** Says what went wrong in the server's words, or what was lost where it couldn't be asked. */
export function showStudyFailure(error: unknown, key: string): void {
  const text = translate(key)
  showFailToast(isUnanswered(error) ? text : failureText(error, text))
}
