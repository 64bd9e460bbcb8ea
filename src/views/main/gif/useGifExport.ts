/*
 * Lets the user set up an animation of the game's main line and then renders it, with the state of
 * both dialogs held in refs. Opening counts the positions, and confirming turns the move tree into
 * frames, resets the result and hands the frames to the renderer. One abort controller at a time
 * stands for the running render. Closing the result dialog, confirming again or disposing the
 * scope aborts it.
 */
import { showFailToast } from 'vant'
import { onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { stampedFileName } from '@/core/formats/exportFileName'
import type { Xiangqi } from '@/core/game/xiangqi'
import { mainLineNodes } from '@/core/tree/treeWalk'
import { translate } from '@/locales'
import { painted } from '@/ui/painted'
import { type GifOptions, type GifParameters, listGifFrames, renderGif } from './renderGif'

export interface GifExportOptions {
  game: Xiangqi
  drawGifBoard: GifOptions['drawGifBoard']
}

/** The main line as a moving picture: first how it is to be, then the picture itself. */
export function useGifExport({ game, drawGifBoard }: GifExportOptions) {
  const showGifGenerateDialog = ref(false)
  const gifGenerateParameters = reactive<GifParameters>({
    interval: 2,
    title: '',
    startHold: 2,
    endHold: 3,
  })
  /** Of the positions that the picture shows. */
  const gifFrameCount = ref(0)

  const showGifGenerate = ref(false)
  /** null until it is finished. */
  const gifBlob = shallowRef<Blob | null>(null)
  const gifFileName = ref('')
  /** Positions that are drawn already. */
  const gifProgress = ref(0)
  let rendering = new AbortController()

  // Reads `rendering` at the time of the call, so it aborts the latest render and not the one that
  // was current at setup.
  const stop = () => rendering.abort()
  watch(showGifGenerate, (isShown) => {
    if (!isShown) stop()
  })
  onScopeDispose(stop)

  function openGifDialog(): void {
    gifFrameCount.value = mainLineNodes(game.moveTree.getRoot()).length
    showGifGenerateDialog.value = true
  }

  async function onConfirmGifGenerateDialog(): Promise<void> {
    showGifGenerateDialog.value = false
    stop()
    rendering = new AbortController()
    // Kept for this run alone, because `rendering` may point to a newer controller by the time the
    // render fails.
    const { signal } = rendering
    const frames = listGifFrames(game.moveTree.getRoot(), gifGenerateParameters)
    gifFrameCount.value = frames.length
    gifProgress.value = 0
    gifBlob.value = null
    gifFileName.value = `${stampedFileName()}.gif`
    showGifGenerate.value = true
    // The first position takes long enough to be taken for a dead button.
    await painted()
    try {
      const { title } = gifGenerateParameters
      const onProgress = (done: number) => (gifProgress.value = done)
      const gif = await renderGif({ frames, title, drawGifBoard, onProgress, signal })
      if (gif) gifBlob.value = gif
    } catch (error) {
      // An aborted run ends silently. Otherwise its failure would close the dialog that a newer
      // run may have opened, and show a toast for something the user stopped.
      if (signal.aborted) return
      console.warn('[gif] The animation could not be made', error)
      showGifGenerate.value = false
      showFailToast(translate('library.exportFailed'))
    }
  }

  return {
    showGifGenerateDialog,
    gifGenerateParameters,
    gifFrameCount,
    showGifGenerate,
    gifBlob,
    gifFileName,
    gifProgress,
    openGifDialog,
    onConfirmGifGenerateDialog,
  }
}
