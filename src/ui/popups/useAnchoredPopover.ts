import { onBeforeUnmount, onDeactivated, onMounted, type Ref, ref } from 'vue'
import { pushBackHandler } from './backHandlers'
import { type AnchorBox, type AnchorOptions, anchoredPosition } from './anchoredPosition'
import { visiblePopups } from './openPopups'

/** What the control kit lays over the page. */
const LAYERS = '.van-popup, .van-overlay'

/** What a popover stands next to: an element, or the place of a press in the window. */
export type PopoverAnchor = HTMLElement | { x: number; y: number }

export interface AnchoredPopoverOptions extends AnchorOptions {
  popover: Readonly<Ref<HTMLElement | null>>
  getAnchor: () => PopoverAnchor | null
  close: () => void
  /** Otherwise the kit's dialogs and sheets lie over it: what is done in them doesn't close it. */
  overLayers?: boolean
  /** Scrolling and resizing the page close it; otherwise it follows its anchor. */
  fleeting?: boolean
  findPlace?: (...question: Parameters<typeof anchoredPosition>) => { left: number; top: number }
}

/**
 * Keeps a popover next to what opened it, for as long as its component lives, and closes it by a
 * press elsewhere, by Escape, when the focus goes elsewhere, and when its anchor or its screen has gone.
 */
export function useAnchoredPopover(options: AnchoredPopoverOptions) {
  const {
    popover,
    getAnchor,
    close,
    overLayers = false,
    fleeting = false,
    findPlace = anchoredPosition,
    ...placement
  } = options
  /** Missing until the popover has its place. */
  const place = ref<{ left: string; top: string }>()
  const listening = new AbortController()
  const sizeObserver = new ResizeObserver(schedulePlace)
  const removeBackHandler = pushBackHandler(close, overLayers ? 'topLayer' : 'layer')
  let frame: number | null = null

  function updatePlace(): void {
    frame = null
    const box = boxOf(getAnchor())
    if (!popover.value) return
    if (!box) {
      close()
      return
    }
    const { left, top } = findPlace(
      box,
      { width: popover.value.offsetWidth, height: popover.value.offsetHeight },
      { width: window.innerWidth, height: window.innerHeight },
      placement,
    )
    place.value = { left: `${left}px`, top: `${top}px` }
  }

  function schedulePlace(): void {
    frame ??= requestAnimationFrame(updatePlace)
  }

  function closeOutside({ target }: Event): void {
    if (!(target instanceof Element)) return
    if (popover.value?.contains(target) || anchorElement()?.contains(target)) return
    if (overLayers || !target.closest(LAYERS)) close()
  }

  function followPage({ target }: Event): void {
    if (!fleeting) schedulePlace()
    else if (!(target instanceof Node && popover.value?.contains(target))) close()
  }

  function anchorElement(): HTMLElement | null {
    const anchor = getAnchor()
    return anchor instanceof HTMLElement ? anchor : null
  }

  /** Escape closes the popover alone, not the screen under it as well. */
  function closeOnEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || (!overLayers && visiblePopups().length > 0)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    close()
  }

  onMounted(() => {
    const capture = { capture: true, signal: listening.signal }
    document.addEventListener('pointerdown', closeOutside, capture)
    document.addEventListener('focusin', closeOutside, capture)
    document.addEventListener('scroll', followPage, capture)
    window.addEventListener('keydown', closeOnEscape, capture)
    window.addEventListener('resize', followPage, capture)
    if (popover.value) sizeObserver.observe(popover.value)
    const anchor = anchorElement()
    if (anchor) sizeObserver.observe(anchor)
    updatePlace()
  })

  // A screen that is kept alive behind another one would leave it over that.
  onDeactivated(close)

  onBeforeUnmount(() => {
    listening.abort()
    removeBackHandler()
    sizeObserver.disconnect()
    if (frame !== null) cancelAnimationFrame(frame)
    const { activeElement, body } = document
    // Past its last control, the Tab key has left the page.
    if (activeElement === body || popover.value?.contains(activeElement))
      anchorElement()?.focus({ preventScroll: true })
  })

  return { place }
}

/** Nothing for an element that has gone or is hidden. */
function boxOf(anchor: PopoverAnchor | null): AnchorBox | undefined {
  if (!anchor || anchor instanceof HTMLElement) return anchor?.getClientRects()[0]
  const { x, y } = anchor
  return { left: x, top: y, right: x, bottom: y }
}
