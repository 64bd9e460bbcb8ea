/*
 * Turns skins into the props that draw their previews: one crop for each card and one for the
 * large picture. Board skins are laid out with the user's pieces, piece skins as two kings on the
 * user's board. Addresses that failed to load are remembered in a reactive set, so the crops that
 * use them are computed again with a fallback picture. Board pictures that have loaded are handed
 * on for detection of their content, which `boardCropOf` later reads from the cache to trim them.
 */
import { computed, reactive } from 'vue'
import type { SkinType } from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import {
  type BoardCropProps,
  type PlacedAsset,
  fullImageCropWindow,
  previewPieces,
  startPositionPieces,
} from '../../boardPreview'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH, boardLayout } from '../../geometry'
import { crossOriginFor, pictureAddress } from '../../loadImage'
import { usePictureLook } from '../../usePictureLook'
import { cachedBoardContent, queueBoardContentDetection } from '../boardContent'
import type { BoardCropMode } from '../boardCrop'
import { useLocalSkinsStore } from '../localSkins'
import { fallbackSkinAssetUrl } from '../skinAssets'
import type { SkinItem } from './skinItem'
import {
  PIECE_CARD_WINDOW,
  PIECE_PREVIEW_WINDOW,
  type PreviewTarget,
  choosePreviewTarget,
  piecePreviewGeometry,
  sameCropProps,
} from './skinPreview'
import type { SkinChoice } from './useSkinChoice'

/**
 * Each entry is an asset with its column and row. Columns 1 and 2 lie on either side of 1.5, where
 * the piece windows are centred.
 */
const KINGS = [
  ['wk', 1, 1],
  ['bk', 2, 1],
] as const satisfies PlacedAsset[]

export type SkinPreviews = ReturnType<typeof useSkinPreviews>

/**
 * How games would look on the skins of the browser: a board has the user's pieces on it, two pieces
 * stand on the user's board.
 */
export function useSkinPreviews(options: {
  type: SkinType
  skins: () => readonly SkinItem[]
  choice: SkinChoice
  isArmed: (name: string) => boolean
}) {
  const { type, skins, choice, isArmed } = options
  const { uiSettings } = useSettingsStore()
  const { imageUrl } = useLocalSkinsStore()
  const inUse = usePictureLook()
  const failedUrls = reactive(new Set<string>())

  // Failures are looked up by the skin's own address, so that address is built first even when the
  // fallback is returned.
  function previewUrl(skin: SkinItem, asset: string): string {
    const url = imageUrl(type, skin, asset)
    return failedUrls.has(url) ? fallbackSkinAssetUrl(asset) : url
  }
  // All board previews share this one array. `sameCropProps` compares it by identity, so building
  // it anew for each card would make every card look changed.
  const startPieces = computed(() => previewPieces(startPositionPieces, inUse.pieceImage))

  /** Only a board's own picture is trimmed; null while another stands in for it. */
  function trimmableUrl({ skin, viaCurrent }: PreviewTarget): string | null {
    // The skin in use has its own record of failures in `inUse`, so its address comes from there.
    if (viaCurrent) return inUse.trimmableUrl.value
    const url = imageUrl(type, skin, 'board')
    return failedUrls.has(url) ? null : url
  }

  function boardCropOf(target: PreviewTarget, mode: BoardCropMode): BoardCropProps {
    const { skin, viaCurrent } = target
    const { pieceSkin, pieceScaleRate } = uiSettings
    // Without content the layout has nothing to trim by, which is how the original mode keeps the
    // whole picture.
    const content = mode === 'crop' ? cachedBoardContent(trimmableUrl(target)) : null
    const geometry = boardLayout(skin, pieceSkin, pieceScaleRate, content)
    const boardSrc = viaCurrent ? (inUse.boardImage('board') ?? '') : previewUrl(skin, 'board')
    return {
      geometry,
      ...fullImageCropWindow(geometry),
      boardSrc,
      boardCrossOrigin: crossOriginFor(boardSrc),
      pieces: startPieces.value,
    }
  }

  function pieceCropOf({ skin, viaCurrent }: PreviewTarget, isLarge: boolean): BoardCropProps {
    const boardSrc = inUse.boardImage('board') ?? ''
    // The user's piece size isn't passed on here, unlike in `boardCropOf`.
    return {
      geometry: piecePreviewGeometry(uiSettings.boardSkin, skin),
      ...(isLarge ? PIECE_PREVIEW_WINDOW : PIECE_CARD_WINDOW),
      boardSrc,
      boardCrossOrigin: crossOriginFor(boardSrc),
      pieces: previewPieces(KINGS, (king) =>
        viaCurrent ? inUse.pieceImage(king) : previewUrl(skin, king),
      ),
    }
  }

  // Only pieces have a different window when large; a board shows the same crop at both sizes.
  const cropOf = (target: PreviewTarget, isLarge: boolean): BoardCropProps =>
    type === 'board'
      ? boardCropOf(target, choice.cropChoiceOf(target.skin))
      : pieceCropOf(target, isLarge)

  /** By the names of the skins. A board that looks as before keeps its object, and isn't drawn again. */
  const cardCrops = computed((before?: ReadonlyMap<string, BoardCropProps>) => {
    const crops = new Map<string, BoardCropProps>()
    for (const skin of skins()) {
      // Of several skins with one name the first in the list wins.
      if (crops.has(skin.name)) continue
      const known = before?.get(skin.name)
      // A card shows the skin's own pictures even if that skin is in use.
      const crop = cropOf({ skin, viaCurrent: false }, false)
      crops.set(skin.name, known && sameCropProps(known, crop) ? known : crop)
    }
    return crops
  })

  const previewTarget = computed(() =>
    choosePreviewTarget({
      hoveredSkin: choice.hoveredSkin.value,
      selectedSkin: choice.selectedSkin.value,
      currentSkin: choice.currentSkin.value,
      isArmed,
    }),
  )
  // Stays null while there is no target.
  const bigPreview = computed(() => previewTarget.value && cropOf(previewTarget.value, true))

  function aspectOf({ spanCols, spanRows }: typeof PIECE_CARD_WINDOW): string {
    if (type === 'board') return `${REFERENCE_BOARD_WIDTH} / ${REFERENCE_BOARD_HEIGHT}`
    const { gridWidth, gridHeight } = boardLayout(uiSettings.boardSkin, null, 100)
    // The spans count grid steps, so they are multiplied by the size of a step. On a grid of 50 by
    // 40 the card window of 2.3 by 1.15 gives 115 / 46.
    return `${spanCols * gridWidth} / ${spanRows * gridHeight}`
  }

  /** Another picture takes its place, whether it is of a listed skin or of those in use. */
  function reportFailure(event: Event): void {
    // The address has to match the one from `imageUrl`, or `previewUrl` wouldn't find the failure.
    failedUrls.add(pictureAddress(event))
    inUse.reportFailure(event)
  }

  function onBoardLoad(image: HTMLImageElement, url: string): void {
    // Pieces are never trimmed, so only boards are examined.
    if (type === 'board') queueBoardContentDetection(url, image)
  }

  return {
    cardCrops,
    bigPreview,
    cardAspect: computed(() => aspectOf(PIECE_CARD_WINDOW)),
    previewAspect: computed(() => aspectOf(PIECE_PREVIEW_WINDOW)),
    trimmableUrl,
    boardCropOf,
    reportFailure,
    /** Pictures that failed have another chance. */
    forgetFailures: () => failedUrls.clear(),
    onBoardLoad,
  }
}
