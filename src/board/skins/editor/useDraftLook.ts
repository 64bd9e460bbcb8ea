/*
 * Puts the edited skin and a companion of the other kind together into what a board preview needs.
 * Pictures of the edited skin come from the draft's blobs, or from the default skin where it has
 * none, while those of the companion come from `usePictureLook`. Geometry and marker mode are
 * computed from both sources, so they follow the draft as well as the settings.
 */
import { type Ref, computed } from 'vue'
import { skinSettingKey, toSkinDescriptor } from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import { boardLayout } from '../../geometry'
import { lastMoveMarkerMode } from '../../lastMoveMarker'
import { usePictureLook } from '../../usePictureLook'
import { localSkinDescriptor } from '../localSkinRecord'
import { useLocalSkinsStore } from '../localSkins'
import { FALLBACK_SKIN_BASE, FALLBACK_SKIN_EXT, skinAssetUrl } from '../skinAssets'
import type { SkinDraft } from './skinDraft'
import { useBlobUrls } from './useBlobUrls'

/** The skin as it is now, together with one of the other kind: its own companion, or the one in use. */
export function useDraftLook(draft: Readonly<Ref<SkinDraft>>) {
  const { uiSettings } = useSettingsStore()
  const skins = useLocalSkinsStore()
  // Read once, not computed: the type of the draft must stay the same for as long as this is in
  // use.
  const isBoard = draft.value.meta.type === 'board'
  const otherType = isBoard ? 'piece' : 'board'

  const edited = computed(() => toSkinDescriptor(localSkinDescriptor(draft.value.meta)))
  // A paired skin counts only if it is found and of the other kind. Otherwise the skin from the
  // settings is used.
  const companion = computed(() => {
    const paired = skins.byId(draft.value.meta.pairId ?? '')
    return paired?.type === otherType
      ? toSkinDescriptor(localSkinDescriptor(paired))
      : uiSettings[skinSettingKey(otherType)]
  })
  const boardSkin = computed(() => (isBoard ? edited.value : companion.value))
  const pieceSkin = computed(() => (isBoard ? companion.value : edited.value))

  // Only the companion is passed on, since the edited skin's pictures may not be stored yet.
  const companionLook = usePictureLook(() =>
    isBoard ? { pieceSkin: companion.value } : { boardSkin: companion.value },
  )
  const ownUrl = useBlobUrls(() => draft.value.files)
  const ownImage = (asset: string) =>
    ownUrl(asset) ?? skinAssetUrl(FALLBACK_SKIN_BASE, asset, FALLBACK_SKIN_EXT)

  const boardImage = (asset: 'board' | 'from' | 'to' | 'selection') =>
    isBoard ? ownImage(asset) : (companionLook.boardImage(asset) ?? '')
  const pieceImage = (asset: string) =>
    isBoard ? (companionLook.pieceImage(asset) ?? '') : ownImage(asset)

  return {
    boardImage,
    pieceImage,
    /** The picture of a companion that didn't load gives way to the default one. */
    reportFailure: companionLook.reportFailure,
    geometry: computed(() => boardLayout(boardSkin.value, pieceSkin.value, 100)),
    markerMode: computed(() => lastMoveMarkerMode(uiSettings.lastMoveMarker, boardSkin.value)),
  }
}
