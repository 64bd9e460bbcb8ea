/*
 * Keeps the state of two previews, one for a line picked from the engine's thinking and one for
 * the line behind a coach's remark. Opening either closes the other, so they are never shown
 * together. Each open call fills the preview's data before setting its flag. Only the engine line
 * can be played on the real board, and it is checked against the current position first.
 */
import { showToast } from 'vant'
import { computed, type Ref, ref, shallowRef } from 'vue'
import type { CoachLine } from '@/analysis/review/coachText'
import {
  canApplyPvFrame,
  pvMovesToFrame,
  type PvSnapshot,
  pvSnapshotFromDetail,
} from '@/analysis/thinking/pvSnapshot'
import type { PickedLine } from '@/analysis/thinking/thinkingDetail'
import { translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import type { GameState } from './game/useGameState'

export interface LinePreviewOptions {
  state: GameState
  showEdit: Readonly<Ref<boolean>>
  playLine: (moves: readonly string[]) => void
}

/** Shows a line of the engine on a board of its own, and plays it on the real one when asked. */
export function useLinePreview({ state, showEdit, playLine }: LinePreviewOptions) {
  const { engineSettings } = useSettingsStore()
  const showPvPreview = ref(false)
  const pvPreview = shallowRef<{
    snapshot: PvSnapshot
    initialIndex: number
    anchor: HTMLElement
  } | null>(null)

  const showCoachPreview = ref(false)
  const coachPreview = shallowRef<{
    snapshot: { fen: string; moves: readonly string[]; lastMove: string }
    subtitle: string
    anchor: HTMLElement
  } | null>(null)

  /** Null while it is set up: no line starts there. */
  const pvPreviewBoardFen = computed(() => {
    // Read only to be tracked: when the revision changes, the position is asked for again.
    void state.revision.value
    return showEdit.value ? null : state.game.getFen()
  })

  function openPvPreview({ detail, index, anchor }: PickedLine): void {
    const { game } = state
    const snapshot = pvSnapshotFromDetail(detail, {
      boardFen: game.getFen(),
      lastMove: game.moveTree.move || null,
      multiPv: engineSettings.MultiPV,
    })
    // Without a snapshot nothing changes, and a preview that is already open stays.
    if (!snapshot) return
    // Frame 0 is the position before the line, so the move at index 2 is shown at frame 3. In a
    // line of 5 moves an index of 7 ends at frame 5, and no index at all begins at frame 0.
    const initialIndex = index === null ? 0 : Math.min(index + 1, snapshot.moves.length)
    showCoachPreview.value = false
    pvPreview.value = { snapshot, initialIndex, anchor }
    showPvPreview.value = true
  }

  /** Plays the line up to the shown frame, unless the board has moved on. */
  function applyPvPreview(frame: number): void {
    const snapshot = pvPreview.value?.snapshot ?? null
    // The snapshot dates from the opening, the board's position from now. While the board is being
    // set up that position is null.
    const { ok, reason } = canApplyPvFrame(snapshot, frame, pvPreviewBoardFen.value)
    if (ok) {
      showPvPreview.value = false
      playLine(pvMovesToFrame(snapshot, frame))
    } else if (reason === 'positionChanged') {
      // Only a changed position is explained. Any other refusal is silent, and in both cases the
      // preview stays open.
      showToast(translate('gui.pvPreview.positionChanged'))
    }
  }

  /** The line that proves what the coach says. */
  function openCoachPreview({ coach, name, badge, anchor }: CoachLine): void {
    const { lineFen, lineMoves, lastMove } = coach
    if (!lineFen || lineMoves.length === 0) return
    showPvPreview.value = false
    // An empty name or badge drops out together with its separator, so the subtitle never begins
    // or ends with a lone dot.
    coachPreview.value = {
      snapshot: { fen: lineFen, moves: lineMoves, lastMove },
      subtitle: [name, badge].filter(Boolean).join(' · '),
      anchor,
    }
    showCoachPreview.value = true
  }

  return {
    showPvPreview,
    pvPreview,
    pvPreviewBoardFen,
    openPvPreview,
    applyPvPreview,
    showCoachPreview,
    coachPreview,
    openCoachPreview,
  }
}
