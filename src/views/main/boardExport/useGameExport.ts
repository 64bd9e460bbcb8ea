import { ref } from 'vue'
import { stampedFileName, toFileName } from '@/core/formats/exportFileName'
import type { KestruneInfo } from '@/core/kestrune/info'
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

  async function download(format: 'xqf' | 'cbr' | 'pgn', name: string): Promise<void> {
    const described = { root: game.moveTree.getRoot(), info: getExportInfo() }
    const { downloadGame } = await import('@/library/sharing/downloadGame')
    await downloadGame(format, described, toFileName(name).trim() || stampedFileName())
  }

  function downloadGameFile(format: 'cbr' | 'pgn'): void {
    void download(format, getExportInfo().title ?? '')
  }

  function openXqfDialog(): void {
    stepCount.value = game.moveTree.getRoot().countNodes() - 1
    showDownloadManualDialog.value = true
  }

  function onConfirmDownloadManualDialog(): void {
    showDownloadManualDialog.value = false
    void download('xqf', xqfFileName.value)
  }

  /** They are about the game that was on the board when they came up. */
  function closeQuestions(): void {
    gif.showGifGenerateDialog.value = false
    showDownloadManualDialog.value = false
  }

  return {
    ...gif,
    getExportInfo,
    closeQuestions,
    showDownloadManualDialog,
    xqfFileName,
    stepCount,
    downloadGameFile,
    openXqfDialog,
    onConfirmDownloadManualDialog,
    dialogs: [gif.showGifGenerateDialog, gif.showGifGenerate, showDownloadManualDialog],
  }
}
