/*
 * Offers the choice between the trimmed and the untrimmed picture of the selected board, and keeps
 * the answer in `cropDraft` of the wall's skin choice. The panel exists once a preview target has
 * a crop to show, and it carries both previews. The bar repeats the panel, or lists the bare modes
 * while the margin is still unknown.
 */
import { computed } from 'vue'
import type { BoardCropProps } from '../../boardPreview'
import { cachedBoardContent } from '../boardContent'
import type { BoardCropMode } from '../boardCrop'
import { choosePreviewTarget } from './skinPreview'
import type { SkinWall } from './useSkinWall'

export interface CropBar {
  mode: BoardCropMode
  /** Without a preview nobody knows yet whether there is a choice. */
  options: { mode: BoardCropMode; crop?: BoardCropProps }[]
}

/** Whether the selected board is trimmed and enlarged, where that makes a difference. */
export function useCropChoice({ type, choice, previews, arming }: SkinWall) {
  const mode = computed(() => choice.cropChoiceOf(choice.selectedSkin.value))
  // Hovering is left out, so the choice stays with the selected skin while the pointer moves over
  // others.
  const target = computed(() =>
    choosePreviewTarget({
      hoveredSkin: null,
      selectedSkin: choice.selectedSkin.value,
      currentSkin: choice.currentSkin.value,
      isArmed: arming.isArmed,
    }),
  )

  const cropPanel = computed((): CropBar | null => {
    if (type === 'piece' || !target.value) return null
    const crop = previews.boardCropOf(target.value, 'crop')
    // Without a crop in the geometry both modes would look alike, so there is nothing to choose.
    if (!crop.geometry.imageCrop) return null
    const original = previews.boardCropOf(target.value, 'original')
    return {
      mode: mode.value,
      options: [
        { mode: 'crop', crop },
        { mode: 'original', crop: original },
      ],
    }
  })

  /** Nobody has looked yet whether the board's picture has a margin. */
  const isPending = computed(() => {
    if (!target.value) return true
    const url = previews.trimmableUrl(target.value)
    // Only undefined means that no result is there yet. A null address has nothing to wait for.
    return url !== null && cachedBoardContent(url) === undefined
  })
  const cropBar = computed((): CropBar | null => {
    if (cropPanel.value || type === 'piece' || !isPending.value) return cropPanel.value
    return { mode: mode.value, options: [{ mode: 'crop' }, { mode: 'original' }] }
  })

  function setCropChoice(chosen: BoardCropMode): void {
    // A choice counts only while both previews are there; on the bare modes it is ignored.
    if (cropPanel.value) choice.cropDraft.set(choice.selectedSkin.value.name, chosen)
  }

  return { cropPanel, cropBar, setCropChoice }
}
