/*
 * Derives the look of a board from its skins, the user's settings and the state of its pictures.
 * The known content of the board picture goes into the geometry, and both together give the
 * visible part and the outline, so a change of skin or setting passes through by itself. The piece
 * disc is the exception: a watcher fetches it asynchronously, and the last one stays until its
 * successor arrives.
 */
import { computed, shallowRef, watch } from 'vue'
import type { MoveCord } from '@/core/types'
import type { SkinDescriptor } from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import type { FractionRect } from './fractionRect'
import { boardLayout } from './geometry'
import { idleMoment } from './idleMoment'
import { lastMoveMarkerMode } from './lastMoveMarker'
import type { PieceDisc } from './pieceDisc'
import { cachedBoardContent } from './skins/boardContent'
import { boardCropMode, boardOutline, pieceLeftFraction, visibleBoardBox } from './skins/boardCrop'
import { pieceDiscOfUrl } from './skins/pieceImageFacts'
import {
  boardSkinAssets,
  FALLBACK_SKIN_BASE,
  FALLBACK_SKIN_EXT,
  skinAssetUrl,
  skinBaseUrl,
} from './skins/skinAssets'
import type { useBoardImages } from './useBoardImages'

/** The part of the component that shows board, and where its leftmost pieces begin, as fractions. */
export interface VisibleBoard extends FractionRect {
  pieceLeft: number
}

interface LookProps {
  boardSkin: SkinDescriptor
  pieceSkin: SkinDescriptor
  pieceScaleRate: number
  lastMove: MoveCord | null
}

/** How the two skins and the user's settings lay out the board. */
export function useBoardLook(
  props: LookProps,
  { boardContentUrl, imgResourceReady }: ReturnType<typeof useBoardImages>,
) {
  const { uiSettings } = useSettingsStore()

  // Undefined and null become one here: without known content the board is laid out untrimmed.
  const content = computed(() => cachedBoardContent(boardContentUrl.value) ?? null)
  const geometry = computed(() => {
    const isTrimmed = boardCropMode(uiSettings.boardCrop, props.boardSkin) === 'crop'
    const { boardSkin, pieceSkin, pieceScaleRate } = props
    // Content is held back from the layout unless the mode is `crop`, though the outline and the
    // visible part use it either way.
    return boardLayout(boardSkin, pieceSkin, pieceScaleRate, isTrimmed ? content.value : null)
  })
  const visibleBoard = computed((): VisibleBoard => ({
    ...visibleBoardBox(content.value, geometry.value.imageCrop),
    pieceLeft: pieceLeftFraction(geometry.value),
  }))

  /** Null for a picture without a clear outline. */
  const slab = computed(
    () => content.value && boardOutline(content.value, geometry.value.imageCrop),
  )

  const markerMode = computed(() => lastMoveMarkerMode(uiSettings.lastMoveMarker, props.boardSkin))
  const spinSrc = computed(() => (markerMode.value === 'spin' ? markerUrl(props.boardSkin) : ''))
  const liftsSelection = computed(() => uiSettings.selectionStyle !== 'box')

  const pieceDisc = shallowRef<PieceDisc>()
  // The picture of one piece speaks for the whole set.
  const pieceDiscUrl = computed(() =>
    skinAssetUrl(skinBaseUrl('piece', props.pieceSkin), 'wk', props.pieceSkin.ext),
  )
  // The mark of the last move lies around it. A board without one comes first.
  watch(
    () => (props.lastMove || imgResourceReady.value ? pieceDiscUrl.value : null),
    async (url) => {
      // Null means that there is no last move and the pictures aren't ready. As the watcher
      // compares addresses, further moves with the same skin don't start it again.
      if (!url) return
      // With a last move the mark needs the disc now; otherwise the work can wait.
      if (!props.lastMove) await idleMoment()
      const disc = await pieceDiscOfUrl(url)
      // The skin may have changed during the waiting, and a late answer must not replace the disc
      // of the newer one.
      if (url === pieceDiscUrl.value) pieceDisc.value = disc ?? undefined
    },
    { immediate: true },
  )

  return { geometry, visibleBoard, slab, markerMode, spinSrc, liftsSelection, pieceDisc }
}

/**
 * Base and extension are switched together, since the fallback's pictures have an extension of
 * their own.
 */
function markerUrl(skin: SkinDescriptor): string {
  return boardSkinAssets(skin).has('to')
    ? skinAssetUrl(skinBaseUrl('board', skin), 'to', skin.ext)
    : skinAssetUrl(FALLBACK_SKIN_BASE, 'to', FALLBACK_SKIN_EXT)
}
