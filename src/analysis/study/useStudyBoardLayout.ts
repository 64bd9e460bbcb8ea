import { computed, onScopeDispose, type Ref, ref } from 'vue'
import { clamp } from '@/core/numbers'
import { createSheetDrag } from '@/ui/popups/createSheetDrag'
import { useElementSize } from '@/ui/useElementSize'

/** From this width on, the words always stand beside the board. */
const BESIDE_FROM = 760
/** Beside the board: the least that words need, and what lies between and around. In a small window they are narrower. */
const WORDS_WIDTH = 340
const SMALL_WORDS_WIDTH = 280
const AROUND_WORDS = 32
/** Below it: the question, its answer and the buttons. */
const WORDS_HEIGHT = 232
const MARGIN = 16
const SMALLEST_BOARD = 220
/** A sheet over the words reaches so far past them on both sides. */
const SHEET_OVERLAP = 16
const KEY_STEP = 24

export interface StudyBoardPlace {
  isBeside: boolean
  /** The board's greatest height. */
  largest: number
  leastWords: number
}

/** On a phone held sideways, or with the page enlarged, a board above the words would be tiny between two empty sides. */
export function placeStudyBoard(width: number, height: number, aspect: number): StudyBoardPlace {
  const isWide = width >= BESIDE_FROM
  const leastWords = isWide ? WORDS_WIDTH : SMALL_WORDS_WIDTH
  const beside = Math.min(height - MARGIN, (width - leastWords - AROUND_WORDS) * aspect)
  const above = Math.min((width - MARGIN) * aspect, height - WORDS_HEIGHT)
  const isBeside = isWide || (width > height && above < SMALLEST_BOARD && beside > above)
  return { isBeside, largest: Math.max(0, isBeside ? beside : above), leastWords }
}

export type StudyBoardLayout = ReturnType<typeof useStudyBoardLayout>

/** How large the board is, and whether the words stand beside it. Below it they take room from it. */
export function useStudyBoardLayout(body: Readonly<Ref<HTMLElement | null>>, aspect: number) {
  const { width, height } = useElementSize(body)
  const wantedShrink = ref(0)

  const place = computed(() => placeStudyBoard(width.value, height.value, aspect))
  const isBeside = computed(() => place.value.isBeside)
  const largest = computed(() => place.value.largest)
  const smallest = computed(() => Math.min(largest.value, SMALLEST_BOARD))
  const range = computed(() => largest.value - smallest.value)
  const shrink = computed(() => Math.min(wantedShrink.value, range.value))
  const boardHeight = computed(() => largest.value - (isBeside.value ? 0 : shrink.value))
  const columns = computed(() => {
    const board = boardHeight.value / aspect
    const gap = clamp(width.value * 0.08 - 60, 16, 56)
    const words = clamp(width.value - board - gap, place.value.leastWords, 480)
    return { board, gap, words }
  })
  /** The lengths that the styles need. */
  const style = computed(() => ({
    '--board': `${columns.value.board}px`,
    '--gap': `${columns.value.gap}px`,
    '--words': `${columns.value.words}px`,
  }))
  /** Where a sheet lies that leaves the board in sight. */
  const sheetStyle = computed(() => {
    if (!isBeside.value) return undefined
    const edge = 'max(var(--page-edge), 50% - var(--page) / 2)'
    return {
      left: 'auto',
      right: `calc(${edge} - ${SHEET_OVERLAP}px)`,
      width: `${columns.value.words + 2 * SHEET_OVERLAP}px`,
    }
  })

  const drag = createSheetDrag({
    getExtra: () => shrink.value,
    getMax: () => range.value,
    onResize: ({ extra }) => (wantedShrink.value = extra),
    ignoreSelector: '',
  })
  onScopeDispose(drag.cancel)

  function shrinkBy(step: number): void {
    wantedShrink.value = clamp(shrink.value + step, 0, range.value)
  }

  const restore = () => shrinkBy(-range.value)

  function onDividerKey(event: KeyboardEvent): void {
    const steps: Record<string, () => void> = {
      ArrowUp: () => shrinkBy(KEY_STEP),
      ArrowDown: () => shrinkBy(-KEY_STEP),
      Home: restore,
    }
    const step = steps[event.key]
    if (!step) return
    event.preventDefault()
    step()
  }

  return {
    isBeside,
    style,
    sheetStyle,
    boardHeight,
    smallest,
    largest,
    restore,
    onDividerKey,
    onDividerDown: drag.onPointerDown,
  }
}
