import { exportCbrBlob, exportPgnText, exportXqfBlob } from '@/core/formats/recordExport'
import type { KestruneInfo } from '@/core/kestrune/info'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { downloadExportFile } from '@/services/downloadExportFile'

/** A game, and what its file says about it. */
export interface DescribedGame {
  root: MoveTreeNode
  info: KestruneInfo
}

const WRITERS = {
  xqf: ({ root }: DescribedGame) => exportXqfBlob(root),
  cbr: ({ root, info }: DescribedGame) => exportCbrBlob(root, info),
  pgn: ({ root, info }: DescribedGame) =>
    new Blob([exportPgnText(root, info)], { type: 'text/plain;charset=utf-8' }),
}

/** Saves one game as a file of the format, whose ending it adds to the name. */
export async function downloadGame(
  format: keyof typeof WRITERS,
  game: DescribedGame,
  name: string,
): Promise<void> {
  await downloadExportFile(() => WRITERS[format](game), `${name}.${format}`)
}
