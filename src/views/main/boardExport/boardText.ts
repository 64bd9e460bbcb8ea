/*
 * Gives the texts that can be copied of a game, each paired with the message key that tells of it.
 * A name checked by the guard picks an entry, whose writer reads the current game; only the record
 * with headers needs the game's info too. Nothing is kept between calls.
 */
import { exportMoveListText } from '@/core/formats/moveListText'
import { exportDhtmlXQ } from '@/core/formats/recordExport'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { KestruneInfo } from '@/core/kestrune/info'
import { platform } from '@/services/platform'

/** What is copied of the board as text, by the toast that says so. */
export const BOARD_TEXTS = {
  copyFen: { said: 'gui.copied.fen', write: (game: Xiangqi) => game.getFen() },
  copyFenMoves: {
    said: 'gui.copied.fenMoves',
    write: (game: Xiangqi) => game.getFenWithFullMove(),
  },
  copyMoveList: { said: 'gui.copied.moveList', write: writeMoveList },
  copyDhtml: {
    said: 'gui.copied.dhtml',
    write: (game: Xiangqi, info: KestruneInfo) => exportDhtmlXQ(game.moveTree, info),
  },
  copyFenUrl: { said: 'gui.copied.fenUrl', write: writePositionLink },
} as const

export type BoardTextName = keyof typeof BOARD_TEXTS

export const isBoardText = (name: string): name is BoardTextName => name in BOARD_TEXTS

function writeMoveList(game: Xiangqi): string {
  const { language } = game
  return exportMoveListText(game.moveTree, { language, origin: platform.PUBLIC_ORIGIN })
}

function writePositionLink(game: Xiangqi): string {
  // The slashes between the ranks stay, while encodeURI turns each space of the FEN into %20.
  return `${platform.PUBLIC_ORIGIN}/#/${encodeURI(game.getFen())}`
}
