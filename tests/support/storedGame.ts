/*
 * Builds the Playwright context options that put a game and interface settings into localStorage
 * before a page opens.
 */
import type { BrowserContextOptions } from 'playwright-core'
import { inject } from 'vitest'
import type { Xiangqi } from '../../src/core/game/xiangqi'
import type { UiSettings } from '../../src/stores/settings/defaults'

/** The browser of a visitor who left this game on the board. */
export function browserWithGame(
  game: Xiangqi,
  uiSettings: Partial<UiSettings> = {},
): BrowserContextOptions {
  const stored = {
    QIVORA_MOVE_TREE: game.serializeMoveTree(),
    QIVORA_MOVE_TREE_PTR: game.serializeMoveTreePtr(),
    pikafish_settings: JSON.stringify({ ui_settings: uiSettings }),
  }
  // Playwright takes stored items as a list of name and value pairs, not as an object.
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
  // Storage belongs to an origin, so this has to be the address that the pages are opened at.
  return { storageState: { cookies: [], origins: [{ origin: inject('appUrl'), localStorage }] } }
}
