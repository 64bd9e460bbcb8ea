import { showToast } from 'vant'
import { exportCbrBlob, exportPgnText, exportXqfBlob } from '@/core/formats/recordExport'
import type { KestruneInfo } from '@/core/kestrune/info'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { downloadExportFile } from '@/services/downloadExportFile'

/** A game, and what its file says about it. */
export interface DescribedGame {
  root: MoveTreeNode
  info: KestruneInfo
}

const WRITERS = {
  xqf: ({ root, info }: DescribedGame) => exportXqfBlob(root, info),
  cbr: ({ root, info }: DescribedGame) => exportCbrBlob(root, info),
  pgn: ({ root, info }: DescribedGame) =>
    new Blob([exportPgnText(root, info)], { type: 'text/plain;charset=utf-8' }),
}

/** For two sentences. */
const LONG_ENOUGH_MS = 5000

/** Saves one game as a file of the format, whose ending it adds to the name. */
export async function downloadGame(
  format: keyof typeof WRITERS,
  game: DescribedGame,
  name: string,
): Promise<void> {
  const isSaved = await downloadExportFile(() => WRITERS[format](game), `${name}.${format}`)
  const isShortened = format === 'pgn' && game.root.countVariants() > 0
  if (isSaved && isShortened) {
    showToast({ message: translate('gui.pgnMainLineOnly'), duration: LONG_ENOUGH_MS })
  }
}
