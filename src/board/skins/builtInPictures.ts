import { isJsonObject } from '@/core/records/jsonValue'
import { DEFAULT_BOARD_SKIN_BASE, DEFAULT_PIECE_SKIN_BASE } from '@/services/skinRecord'
import { readStoredSettings } from '@/services/storedSettings'
import { requestPicture } from '../loadPicture'

const BOARD = [`${DEFAULT_BOARD_SKIN_BASE}board.webp`]
const PIECES = [...'wb'].flatMap((side) =>
  [...'rnbakcp'].map((kind) => `${DEFAULT_PIECE_SKIN_BASE}${side}${kind}.webp`),
)

/**
 * Fetches the pictures that the first board will most likely show. The board asks for them itself, but
 * only once all scripts are there and have run.
 */
export function requestBuiltInPictures(): void {
  const { boardSkin, pieceSkin } = readStoredSettings('ui_settings')
  const addresses = [
    ...(isBuiltIn(boardSkin) ? BOARD : []),
    ...(isBuiltIn(pieceSkin) ? PIECES : []),
  ]
  for (const address of addresses) requestPicture(address)
}

/** Somebody who has stored no skin gets the built-in one. */
function isBuiltIn(skin: unknown): boolean {
  return !isJsonObject(skin) || skin.name === 'default'
}
