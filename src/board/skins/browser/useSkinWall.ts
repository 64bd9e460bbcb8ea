/*
 * Joins the device's skins and the server's into one list and connects it with the choice, the
 * card arming and the previews. The list is passed on as a getter, so the choice and the previews
 * follow it as pages arrive. Arming and choice are created first because the previews depend on
 * both.
 */
import { computed, watch } from 'vue'
import type { SkinDescriptor, SkinType } from '@/services/skinRecord'
import { useLocalSkinsStore } from '../localSkins'
import { localSkinItem } from './skinItem'
import { useCardArming } from './useCardArming'
import { useOnlineSkins } from './useOnlineSkins'
import { useSkinChoice } from './useSkinChoice'
import { useSkinPreviews } from './useSkinPreviews'

export type SkinWall = ReturnType<typeof useSkinWall>

/** The skins to choose from, of this device and of the server, with all that their cards need. */
export function useSkinWall(options: {
  type: SkinType
  currentSkin: () => SkinDescriptor
  /** The element that scrolls. */
  getBody: () => Element | null
  isReady: () => boolean
}) {
  const { type, currentSkin, getBody, isReady } = options
  const localSkins = useLocalSkinsStore()
  const online = useOnlineSkins(type)
  const mine = computed(() => {
    const metas = type === 'board' ? localSkins.boardSkins : localSkins.pieceSkins
    return metas.map(localSkinItem)
  })
  // The device's skins come first, so they win where a name occurs twice.
  const skins = computed(() => [...mine.value, ...online.items.value])

  const arming = useCardArming(getBody, isReady)
  const { isArmed } = arming
  const choice = useSkinChoice(currentSkin, () => skins.value)
  const previews = useSkinPreviews({ type, skins: () => skins.value, choice, isArmed })
  watch(online.items, (items) => {
    // Each new search or sorting empties the list, and pictures that failed before are then tried
    // again.
    if (items.length === 0) previews.forgetFailures()
  })

  return { type, mine, online, arming, choice, previews }
}
