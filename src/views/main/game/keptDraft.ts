import type { BoardView } from '@/core/game/storedGame'
import { isJsonObject, type JsonObject, readJson } from '@/core/records/jsonValue'
import { useAuthStore } from '@/stores/auth'

/**
 * The position that is being set up. A phone may end the page while its owner looks at the diagram in another
 * application. Each tab has its own; the device has the last one for a new visit, since it may end the whole browser.
 */
const KEY = 'QIVORA_EDITED_POSITION'

export interface KeptDraft {
  fen: string
  /** How the board was turned before. */
  view: BoardView
}

/** The login page leads back to the same address, with what was to be done there. */
const readAddress = () => location.href.replace(/[?&]pendingAction=\w*/, '')

export function keepDraft(draft: KeptDraft | null): void {
  const { user, isOthers } = useAuthStore()
  const text = JSON.stringify(draft && { ...draft, address: readAddress(), owner: user?.id })
  try {
    const before = sessionStorage.getItem(KEY)
    if (!draft && isOthers(parseDraft(localStorage.getItem(KEY)).owner)) {
      // It waits until they are back, maybe in this tab.
      sessionStorage.removeItem(KEY)
      return
    }
    // Also where there is none: only a new visit finds nothing at all.
    sessionStorage.setItem(KEY, text)
    if (draft) localStorage.setItem(KEY, text)
    else if (before !== null && localStorage.getItem(KEY) === before) localStorage.removeItem(KEY)
  } catch (error) {
    console.warn('[board] The position being set up is only kept by the page', error)
  }
}

/** Null for one that belongs to another address: there somebody has asked for something else. */
export function readKeptDraft(): KeptDraft | null {
  try {
    const own = sessionStorage.getItem(KEY)
    const draft = parseDraft(own ?? localStorage.getItem(KEY))
    if (typeof draft.fen !== 'string' || useAuthStore().isOthers(draft.owner)) return null
    const isWanted = draft.address === readAddress() || (own === null && isAddressBare())
    return isWanted ? { fen: draft.fen, view: readView(draft.view) } : null
  } catch {
    return null
  }
}

function parseDraft(text: string | null): JsonObject {
  const draft = readJson(text)
  return isJsonObject(draft) ? draft : {}
}

/** A new visit goes on with what the last one left, unless its address names something. */
const isAddressBare = () => /^(#\/?)?$/.test(location.hash)

function readView(view: unknown): BoardView {
  const { flipBoard, flipHorizontal }: JsonObject = isJsonObject(view) ? view : {}
  return { flipBoard: flipBoard === true, flipHorizontal: flipHorizontal === true }
}
