import { computed, reactive, shallowRef } from 'vue'
import type { SkinDescriptor } from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import { type BoardCropMode, boardCropMode } from '../boardCrop'
import { type SkinItem, cloneSkin } from './skinItem'

export type SkinChoice = ReturnType<typeof useSkinChoice>

/** What is chosen and what is looked at while the browser is open. The settings don't know of it yet. */
export function useSkinChoice(inUse: () => SkinDescriptor, listed: () => readonly SkinItem[]) {
  const { uiSettings } = useSettingsStore()
  const picked = shallowRef<SkinItem | null>(null)
  const hoveredSkin = shallowRef<SkinItem | null>(null)
  /** Boards that are to be shown trimmed or as they are. */
  const cropDraft = reactive(new Map<string, BoardCropMode>())

  const currentSkin = computed(() => cloneSkin(inUse()))
  const selectedSkin = computed(() => {
    const skin = picked.value ?? currentSkin.value
    // The list may have learnt something new about it.
    return listed().find(({ name }) => name === skin.name) ?? skin
  })

  const cropChoiceOf = (skin: SkinItem): BoardCropMode =>
    cropDraft.get(skin.name) ?? boardCropMode(uiSettings.boardCrop, skin)

  /** null goes back to the skin in use. */
  function selectSkin(skin: SkinItem | null): void {
    picked.value = skin
    hoveredSkin.value = null
  }

  return { currentSkin, selectedSkin, hoveredSkin, cropDraft, cropChoiceOf, selectSkin }
}
