import { translate } from '@/locales'
import { type Translate, libraryError } from './libraryError'

/**
 * Remembers who is signed in. The answer throws once that has changed: call it after every wait, or
 * one user's records land in another's library.
 */
export function accountTicket(who: { readonly value: unknown }, t: Translate = translate) {
  const before = who.value
  return () => {
    if (who.value !== before) throw libraryError('accountSwitched', t)
  }
}
