import { ref } from 'vue'
import { stampedFileName, toFileName } from '@/core/formats/exportFileName'
import type { KestruneInfo } from '@/core/kestrune/info'
import { type DescribedGame, downloadGame } from '@/library/sharing/downloadGame'
import { type GifExportOptions, useGifExport } from '../gif/useGifExport'

export type GameExport = ReturnType<typeof useGameExport>

export interface GameExportOptions extends GifExportOptions {
  /** What the files say about the game. */
  getExportInfo: () => KestruneInfo
}

/** The game on the board as a file of another program, or as a moving picture. */
export function useGameExport(options: GameExportOptions) {
  const { game, getExportInfo } = options
  const gif = useGifExport(options)

  const showDownloadManualDialog = ref(false)
  /** Stays from one time to the next. */
  const xqfFileName = ref('')
  const stepCount = ref(0)

  const describeGame = (): DescribedGame => ({
    root: game.moveTree.getRoot(),
    info: getExportInfo(),
  })

  function downloadGameFile(format: 'cbr' | 'pgn'): void {
    const described = describeGame()
    const name = toFileName(described.info.title ?? '').trim()
    void downloadGame(format, described, name || stampedFileName())
  }

  function openXqfDialog(): void {
    stepCount.value = game.moveTree.getRoot().countNodes() - 1
    showDownloadManualDialog.value = true
  }

  function onConfirmDownloadManualDialog(): void {
    showDownloadManualDialog.value = false
    void downloadGame('xqf', describeGame(), toFileName(xqfFileName.value) || stampedFileName())
  }

  return {
    ...gif,
    showDownloadManualDialog,
    xqfFileName,
    stepCount,
    downloadGameFile,
    openXqfDialog,
    onConfirmDownloadManualDialog,
    dialogs: [gif.showGifGenerateDialog, gif.showGifGenerate, showDownloadManualDialog],
  }
}
