import { isJsonObject } from '@/core/records/jsonValue'

/**
 * The position that is being set up, kept for this tab: a phone may end the page while its owner looks at the
 * diagram in another application.
 */
const KEY = 'QIVORA_EDITED_POSITION'

/** The login page leads back to the same address, with what was to be done there. */
const readAddress = () => location.href.replace(/[?&]pendingAction=\w*/, '')

export function keepDraft(fen: string | null): void {
  try {
    if (fen === null) sessionStorage.removeItem(KEY)
    else sessionStorage.setItem(KEY, JSON.stringify({ fen, address: readAddress() }))
  } catch (error) {
    console.warn('[board] The position being set up is only kept by the page', error)
  }
}

/** Null for one that belongs to another address: there somebody has asked for something else. */
export function readKeptDraft(): string | null {
  try {
    const draft: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? '')
    if (!isJsonObject(draft) || draft.address !== readAddress()) return null
    return typeof draft.fen === 'string' ? draft.fen : null
  } catch {
    return null
  }
}
