import { computed, onScopeDispose, watch } from 'vue'
import type { BoardArray } from '@/core/types'
import { useEngineStore } from '@/engine/engineStore'
import type { FractionRect } from '../fractionRect'
import type { BoardGeometry } from '../geometry'
import { idleMoment } from '../idleMoment'
import type { Picture } from '../imagePixels'
import type { BoardRules } from '../rules/boardRules'
import { isSameSquare, type Spot } from '../squares'
import { isDarkWood, sampleTrayRgb, trayPalette } from '../trayColour'
import type { TrayPiece } from './drawTray'
import { hitTraySlot, trayLayoutOf, traySlotCenter } from './trayLayout'

/** By then a new board is on the screen. */
const READING_DELAY_MS = 1000

export interface TrayOptions {
  rules(): BoardRules
  isEditing(): boolean
  board(): BoardArray
  boardImage(): Picture | undefined
  geometry(): BoardGeometry
  /** Of the board in its picture. */
  outline(): FractionRect
}

/** The pieces under the board to set up a position from. */
export function useTray(options: TrayOptions) {
  const { rules, isEditing, board, geometry, outline } = options
  /** Plain wood of the board, which the tray continues. */
  const trayRgb = computed(() => sampleTrayRgb(options.boardImage(), geometry()))
  // To read it takes so long that an opening editor would wait for it.
  let timer: ReturnType<typeof setTimeout> | undefined
  watch([options.boardImage, geometry], () => {
    clearTimeout(timer)
    timer = setTimeout(async () => {
      await idleMoment()
      void trayRgb.value
    }, READING_DELAY_MS)
  })
  onScopeDispose(() => clearTimeout(timer))
  const trayColors = computed(() => trayPalette(trayRgb.value))
  const trayIsDark = computed(() => isDarkWood(trayRgb.value))

  const trayLayout = computed(() => {
    const columns = Math.max(...rules().trayRows.map((row) => row.length))
    return trayLayoutOf(outline(), geometry(), columns)
  })
  const nativePieceLimits = computed(() => isEditing() && useEngineStore().engineIsNative)
  const trayPieces = computed(() =>
    rules().trayRows.flatMap((pieces, row) =>
      pieces.map((piece, column): TrayPiece => ({
        slot: [column, row],
        piece,
        isExhausted: isTraySlotDisabled(piece),
      })),
    ),
  )

  function isTraySlotDisabled(piece: number): boolean {
    return rules().isTrayPieceExhausted(board(), piece, { nativeEngine: nativePieceLimits.value })
  }

  function trayPieceAt(spot: Spot): TrayPiece | null {
    const hit = hitTraySlot(spot, trayLayout.value)
    return (hit && trayPieces.value.find(({ slot }) => isSameSquare(slot, hit))) ?? null
  }

  /** Where a piece of the board flies when it is put away; null when the tray has no place for it. */
  function slotCenterOf(piece: number): Spot | null {
    const home = trayPieces.value.find((other) => other.piece === rules().trayPiece(piece))
    return home ? traySlotCenter(home.slot, trayLayout.value) : null
  }

  return {
    trayColors,
    trayIsDark,
    trayLayout,
    trayPieces,
    isTraySlotDisabled,
    trayPieceAt,
    slotCenterOf,
  }
}
