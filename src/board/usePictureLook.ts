import { computed, reactive, watch } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import { boardLayout } from './geometry'
import { lastMoveMarkerMode } from './lastMoveMarker'
import { cachedBoardContent } from './skins/boardContent'
import { boardCropMode, cropImageStyle } from './skins/boardCrop'
import { useLocalSkinsStore } from './skins/localSkins'
import {
  boardSkinAssets,
  FALLBACK_SKIN_BASE,
  FALLBACK_SKIN_EXT,
  skinAssetUrl,
} from './skins/skinAssets'

/** Pictures and measures of the user's board and pieces, for a board made of picture elements. */
export function usePictureLook() {
  const { uiSettings } = useSettingsStore()
  const { imageUrl } = useLocalSkinsStore()
  const failedUrls = reactive(new Set<string>())

  const boardAssets = computed(() => boardSkinAssets(uiSettings.boardSkin))
  // Another skin is a new chance, also for pictures of a skin that failed before.
  watch([() => uiSettings.boardSkin, () => uiSettings.pieceSkin], () => failedUrls.clear())

  /** The fallback skin stands in for a picture that is missing or didn't load; undefined when both fail. */
  function firstThatLoads(asset: string, ownUrl: string | null): string | undefined {
    const fallbackUrl = skinAssetUrl(FALLBACK_SKIN_BASE, asset, FALLBACK_SKIN_EXT)
    return [ownUrl, fallbackUrl].find((url) => url !== null && !failedUrls.has(url)) ?? undefined
  }

  function ownBoardUrl(asset: string): string | null {
    if (!boardAssets.value.has(asset)) return null
    return imageUrl('board', uiSettings.boardSkin, asset)
  }

  const boardImage = (asset: 'board' | 'from' | 'to' | 'selection') =>
    firstThatLoads(asset, ownBoardUrl(asset))
  const pieceImage = (asset: string) =>
    firstThatLoads(asset, imageUrl('piece', uiSettings.pieceSkin, asset))

  /** Only a skin's own picture is trimmed; null while a borrowed one is shown. */
  const trimmableUrl = computed(() => {
    const url = ownBoardUrl('board')
    return url === null || failedUrls.has(url) ? null : url
  })
  const layOut = (content: ReturnType<typeof cachedBoardContent>) =>
    boardLayout(uiSettings.boardSkin, uiSettings.pieceSkin, uiSettings.pieceScaleRate, content)
  const plainGeometry = computed(() => layOut(null))
  /** null where trimming the picture would gain nothing, and while nobody has looked at it. */
  const cropGeometry = computed(() => {
    const trimmed = layOut(cachedBoardContent(trimmableUrl.value))
    return trimmed.imageCrop ? trimmed : null
  })
  const geometry = computed(() => {
    const isTrimmed = boardCropMode(uiSettings.boardCrop, uiSettings.boardSkin) === 'crop'
    return (isTrimmed && cropGeometry.value) || plainGeometry.value
  })
  const cropStyle = computed(
    () => geometry.value.imageCrop && cropImageStyle(geometry.value.imageCrop),
  )
  /** The user's halo is for the large board. */
  const isMarkerTurning = computed(() => lastMoveMarkerMode(null, uiSettings.boardSkin) === 'spin')

  return {
    boardImage,
    pieceImage,
    trimmableUrl,
    plainGeometry,
    cropGeometry,
    geometry,
    cropStyle,
    isMarkerTurning,
    reportFailure: (url: string) => failedUrls.add(url),
  }
}
