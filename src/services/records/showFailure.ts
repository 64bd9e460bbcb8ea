import { showFailToast } from 'vant'
import { translate } from '@/locales'
import { failureText } from './libraryError'

/** Tells the user that something failed: in the error's own words where it has some. */
export function showFailure(error: unknown, otherwise = translate('records.opFailed')): void {
  showFailToast(failureText(error, otherwise))
}
