import { onBeforeUnmount, onMounted, type Ref, shallowRef } from 'vue'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../geometry'
import { idleMoment } from '../idleMoment'
import type { Size } from '../imagePixels'
import { FULL_SCALE } from './boardStage'

const FULL_SIZE: Size = {
  width: REFERENCE_BOARD_WIDTH * FULL_SCALE,
  height: REFERENCE_BOARD_HEIGHT * FULL_SCALE,
}
/** A board of another size is painted anew. Until it has found that size, the browser stretches what is there. */
const SETTLING_MS = 200
/** On a phone the editor's board is a little larger. To paint it anew would cost the next tap more than it shows. */
const EDITOR_STRETCH = 0.04

/**
 * Size for canvases that lie over this one: as many pixels as the screen has there, so that none is painted in vain and
 * none is blurred. Null before the canvas is first laid out.
 */
export function useCanvasSize(
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
  isEditing: () => boolean,
) {
  const size = shallowRef<Size | null>(null)
  let latest: Size | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  const observer = new ResizeObserver((entries) => {
    const shown = entries.map(screenSize).at(-1)
    if (shown?.width) follow(shown)
  })

  function follow(shown: Size): void {
    const isFirst = latest === null
    latest = shown.width < FULL_SIZE.width ? shown : FULL_SIZE
    clearTimeout(timer)
    if (isFirst) size.value = latest
    else timer = setTimeout(() => void settle(), SETTLING_MS)
  }

  async function settle(): Promise<void> {
    await idleMoment()
    if (!size.value || !latest) return
    const { width, height } = size.value
    const isSame = latest.width === width && latest.height === height
    const isClose = isEditing() && Math.abs(latest.width / width - 1) < EDITOR_STRETCH
    if (!isSame && !isClose) size.value = latest
  }

  onMounted(() => {
    // Not every browser tells when the window has come to another screen.
    if (canvas.value && 'devicePixelContentBoxSize' in ResizeObserverEntry.prototype) {
      observer.observe(canvas.value, { box: 'device-pixel-content-box' })
    } else size.value = FULL_SIZE
  })
  onBeforeUnmount(() => {
    clearTimeout(timer)
    observer.disconnect()
  })
  return size
}

/** Browsers put the edges of a canvas on whole pixels of the screen, but on the page's where they imitate a screen. */
function screenSize({ contentRect, devicePixelContentBoxSize }: ResizeObserverEntry): Size {
  const { devicePixelRatio } = window
  const [{ inlineSize, blockSize }] = devicePixelContentBoxSize
  const isImitated = Math.abs(contentRect.width * devicePixelRatio - inlineSize) > 1
  const scale = isImitated ? devicePixelRatio : 1
  return { width: Math.round(inlineSize * scale), height: Math.round(blockSize * scale) }
}
