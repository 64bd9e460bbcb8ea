import { computed, reactive, shallowRef } from 'vue'
import type { SkinDescriptor, SkinType } from '@/services/skinRecord'
import type { BoardCropMode } from '../boardCrop'
import type { useCardArming } from './useCardArming'

export type SkinChoice = ReturnType<typeof useSkinChoice>

/** What is chosen and what is looked at while the browser is open. The settings don't know of it yet. */
export function useSkinChoice(options: {
  type: SkinType
  /** The skin in use. */
  current: () => SkinDescriptor
  cards: ReturnType<typeof useCardArming>
}) {
  const { type, current, cards } = options
  const picked = shallowRef<SkinDescriptor | null>(null)
  const hovered = shallowRef<SkinDescriptor | null>(null)
  /** Boards that are to be shown trimmed or as they are. */
  const displays = reactive(new Map<string, BoardCropMode>())

  const selected = computed(() => picked.value ?? current())
  const lookedAt = computed(() => hovered.value ?? selected.value)
  /** The skin for the large picture: nothing is drawn large before its card is. */
  const previewed = computed(() => {
    const { name } = lookedAt.value
    return name === current().name || cards.isArmed(name) ? lookedAt.value : null
  })

  /** null goes back to the skin in use. */
  function pick(skin: SkinDescriptor | null): void {
    picked.value = skin
    hovered.value = null
  }

  return { type, cards, hovered, displays, selected, lookedAt, previewed, pick }
}
