import { showFailToast } from 'vant'
import type { Xiangqi } from '@/core/game/xiangqi'
import { isJsonObject } from '@/core/records/jsonValue'
import { translate } from '@/locales'
import { readStoredJson, readStoredText, writeStoredText } from '@/services/keyValueStorage'

export const TREE_KEY = 'QIVORA_MOVE_TREE'
export const POINTER_KEY = 'QIVORA_MOVE_TREE_PTR'
/** Here the texts of a game that can't be read wait for a version that can. */
const UNREADABLE_KEYS = {
  [TREE_KEY]: 'QIVORA_MOVE_TREE_UNREADABLE',
  [POINTER_KEY]: 'QIVORA_MOVE_TREE_PTR_UNREADABLE',
}

/** Puts the game of the last visit on the board. Answers whether its position had been set up by hand. */
export function restoreSavedBoard(game: Xiangqi): boolean {
  const restored = game.deserialize(readStoredText(TREE_KEY), readStoredText(POINTER_KEY))
  if (restored === false) setUnreadableAside()
  const stored = restored ? readStoredJson(TREE_KEY) : null
  return isJsonObject(stored) && stored.boardEdited === true
}

/** The next save would overwrite them. */
function setUnreadableAside(): void {
  for (const [key, aside] of Object.entries(UNREADABLE_KEYS)) {
    const text = readStoredText(key)
    if (text !== null) writeStoredText(aside, text)
  }
  showFailToast(translate('gui.record.loadFailed'))
}
