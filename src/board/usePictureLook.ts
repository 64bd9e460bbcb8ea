import { computed, reactive, watch } from 'vue'
import type { SkinDescriptor } from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import { boardLayout } from './geometry'
import { lastMoveMarkerMode } from './lastMoveMarker'
import { pictureAddress } from './loadImage'
import { cachedBoardContent } from './skins/boardContent'
import { type BoardCropMode, boardCropMode, cropImageStyle } from './skins/boardCrop'
import { useLocalSkinsStore } from './skins/localSkins'
import {
  boardSkinAssets,
  FALLBACK_SKIN_BASE,
  FALLBACK_SKIN_EXT,
  skinAssetUrl,
} from './skins/skinAssets'

export interface ShownSkins {
  boardSkin?: SkinDescriptor
  pieceSkin?: SkinDescriptor
}

/**
 * Pictures and measures of a board with pieces, for a board made of picture elements. The user's own
 * skins stand in for those that aren't given.
 */
export function usePictureLook(shown: () => ShownSkins = () => ({})) {
  const { uiSettings } = useSettingsStore()
  const { imageUrl } = useLocalSkinsStore()
  const failedUrls = reactive(new Set<string>())

  const boardSkin = computed(() => shown().boardSkin ?? uiSettings.boardSkin)
  const pieceSkin = computed(() => shown().pieceSkin ?? uiSettings.pieceSkin)
  const boardAssets = computed(() => boardSkinAssets(boardSkin.value))
  // Another skin is a new chance, also for pictures of a skin that failed before.
  watch([boardSkin, pieceSkin], () => failedUrls.clear())

  /** The fallback skin stands in for a picture that is missing or didn't load; undefined when both fail. */
  function firstThatLoads(asset: string, ownUrl: string | null): string | undefined {
    const fallbackUrl = skinAssetUrl(FALLBACK_SKIN_BASE, asset, FALLBACK_SKIN_EXT)
    return [ownUrl, fallbackUrl].find((url) => url !== null && !failedUrls.has(url)) ?? undefined
  }

  function ownBoardUrl(asset: string): string | null {
    if (!boardAssets.value.has(asset)) return null
    return imageUrl('board', boardSkin.value, asset)
  }

  const boardImage = (asset: 'board' | 'from' | 'to' | 'selection') =>
    firstThatLoads(asset, ownBoardUrl(asset))
  const pieceImage = (asset: string) =>
    firstThatLoads(asset, imageUrl('piece', pieceSkin.value, asset))

  /** Only a skin's own picture is trimmed; null while a borrowed one is shown. */
  const trimmableUrl = computed(() => {
    const url = ownBoardUrl('board')
    return url === null || failedUrls.has(url) ? null : url
  })
  /** Nobody has looked yet whether the board's picture has a margin. */
  const isTrimUnknown = computed(
    () => trimmableUrl.value !== null && cachedBoardContent(trimmableUrl.value) === undefined,
  )
  const layOut = (content: ReturnType<typeof cachedBoardContent>) =>
    boardLayout(boardSkin.value, pieceSkin.value, uiSettings.pieceScaleRate, content)
  const plainGeometry = computed(() => layOut(null))
  /** null where trimming the picture would gain nothing, and while nobody has looked at it. */
  const cropGeometry = computed(() => {
    const trimmed = layOut(cachedBoardContent(trimmableUrl.value))
    return trimmed.imageCrop ? trimmed : null
  })
  const geometryFor = (mode: BoardCropMode) =>
    (mode === 'crop' && cropGeometry.value) || plainGeometry.value
  const geometry = computed(() => geometryFor(boardCropMode(uiSettings.boardCrop, boardSkin.value)))
  const cropStyle = computed(
    () => geometry.value.imageCrop && cropImageStyle(geometry.value.imageCrop),
  )
  /** The user's halo is for the large board. */
  const isMarkerTurning = computed(() => lastMoveMarkerMode(null, boardSkin.value) === 'spin')

  return {
    boardImage,
    pieceImage,
    trimmableUrl,
    isTrimUnknown,
    cropGeometry,
    geometryFor,
    geometry,
    cropStyle,
    isMarkerTurning,
    /** Takes the error event of a picture: another one takes its place. */
    reportFailure: (event: Event) => failedUrls.add(pictureAddress(event)),
  }
}
