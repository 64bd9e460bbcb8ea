import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { readStoredText, watchOtherPages, writeStoredText } from '@/services/keyValueStorage'
import { provideLocalSkinUrls } from '@/services/platform/localSkinUrls'
import {
  type SkinRecord,
  type SkinType,
  skinSettingKey,
  toSkinDescriptor,
} from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import { defaultBoardSkin, defaultPieceSkin } from '@/stores/settings/defaults'
import type { LocalSkin, LocalSkinMeta, SkinFiles } from './localSkin'
import { localSkinDb } from './localSkinDb'
import { localSkinDescriptor } from './localSkinRecord'
import { localSkinIdOf, skinAssetUrl, skinBaseUrl } from './skinAssets'

const SKIN_TYPES = ['board', 'piece'] as const satisfies SkinType[]
/** Tells other pages that the skins of this device have changed: their database doesn't. */
const CHANGED_KEY = 'QIVORA_LOCAL_SKINS_CHANGED'

/** The skins that the user brought or made. */
export const useLocalSkinsStore = defineStore('localSkins', () => {
  provideLocalSkinUrls(localSkinDb.urlOf)
  const settings = useSettingsStore()
  const { uiSettings } = settings

  /** Newest first. */
  const skins = shallowRef<readonly LocalSkinMeta[]>([])
  const loaded = ref(false)
  /** Rises when pictures have got other addresses: whoever shows them asks for the addresses again. */
  const revision = ref(0)
  const boardSkins = computed(() => skins.value.filter(({ type }) => type === 'board'))
  const pieceSkins = computed(() => skins.value.filter(({ type }) => type === 'piece'))

  let starting: Promise<void> | null = null

  function start(): Promise<void> {
    starting ??= load().catch((error: unknown) => {
      console.warn('[skins] 本地皮肤加载失败', error)
      loaded.value = true
    })
    return starting
  }

  async function load(): Promise<void> {
    const chosen = new Set(SKIN_TYPES.flatMap((type) => chosenId(type) ?? []))
    const prepared = new Set<string>()
    for (const id of chosen) if (await localSkinDb.prepare(id)) prepared.add(id)

    skins.value = sorted(await localSkinDb.list())
    loaded.value = true
    for (const id of chosen) if (!prepared.has(id) && !byId(id)) useBuiltInFor(id)
    if (chosen.size === 0) return
    revision.value += 1
    refreshCurrent([...chosen])
  }

  let seenChange = readStoredText(CHANGED_KEY)
  watchOtherPages(() => {
    if (readStoredText(CHANGED_KEY) !== seenChange) void follow()
  })

  function noteChange(): void {
    seenChange = String(Date.now())
    writeStoredText(CHANGED_KEY, seenChange)
  }

  /**
   * Takes over what other pages have done to the skins. With a skin as it was before, this page would show old
   * pictures under new lines, and erase the new ones when the skin is edited and saved here.
   */
  async function follow(): Promise<void> {
    await start()
    let listed: LocalSkinMeta[]
    let ids: string[]
    let change: string | null
    do {
      // This page may store one meanwhile, too.
      change = seenChange = readStoredText(CHANGED_KEY)
      listed = await localSkinDb.list()
      const changed = listed.filter(({ id, updatedAt }) => byId(id)?.updatedAt !== updatedAt)
      ids = changed.map(({ id }) => id)
      await Promise.all(ids.map((id) => localSkinDb.renew(id)))
    } while (readStoredText(CHANGED_KEY) !== change)
    skins.value = sorted(listed)
    revision.value += 1
    refreshCurrent(ids)
  }

  async function prepareAll(ids: readonly string[] = skins.value.map(({ id }) => id)) {
    const waiting = ids.filter((id) => !localSkinDb.isPrepared(id))
    if (waiting.length === 0) return
    await Promise.all(waiting.map((id) => localSkinDb.prepare(id)))
    revision.value += 1
    refreshCurrent(waiting)
  }

  async function select(meta: LocalSkinMeta): Promise<void> {
    await localSkinDb.prepare(meta.id)
    uiSettings[skinSettingKey(meta.type)] = toSkinDescriptor(localSkinDescriptor(meta))
    settings.markChanged()
    revision.value += 1
  }

  /** When one can't be stored, those before it are kept and listed. */
  async function add(created: readonly LocalSkin[]): Promise<LocalSkinMeta[]> {
    const saved: LocalSkinMeta[] = []
    try {
      for (const { meta, files } of created) saved.push(await localSkinDb.save(meta, files))
    } finally {
      noteChange()
      list(saved)
      await prepareAll(saved.map(({ id }) => id))
    }
    return saved
  }

  async function update(meta: LocalSkinMeta, files: SkinFiles): Promise<LocalSkinMeta> {
    const saved = await localSkinDb.save({ ...meta, updatedAt: Date.now() }, files)
    noteChange()
    list([saved])
    await localSkinDb.prepare(saved.id)
    revision.value += 1
    if (isInUse(saved.id)) {
      refreshCurrent([saved.id])
      settings.markChanged()
    }
    return saved
  }

  async function remove(id: string): Promise<void> {
    await localSkinDb.remove(id)
    noteChange()
    if (isInUse(id)) useBuiltInFor(id)
    skins.value = skins.value
      .filter((skin) => skin.id !== id)
      .map((skin) => (skin.pairId === id ? { ...skin, pairId: null } : skin))
    revision.value += 1
  }

  async function readFiles({ id, assets, ext }: LocalSkinMeta): Promise<SkinFiles> {
    const files: SkinFiles = new Map()
    for (const asset of assets) {
      const file = await localSkinDb.read(id, asset, ext)
      if (file) files.set(asset, file)
    }
    return files
  }

  const byId = (id: string): LocalSkinMeta | null =>
    skins.value.find((skin) => skin.id === id) ?? null

  /** Asks the device itself: another page may have deleted the skin a moment ago. */
  const isStored = async (id: string) => (await localSkinDb.get(id)) !== null

  const chosenId = (type: SkinType) => localSkinIdOf(uiSettings[skinSettingKey(type)])
  const isInUse = (id: string) => SKIN_TYPES.some((type) => chosenId(type) === id)

  // Another page may have brought a skin and chosen it.
  watch(
    SKIN_TYPES.map((type) => () => chosenId(type)),
    (ids) => {
      const isNews = ids.some((id) => id !== null && !localSkinDb.isPrepared(id))
      if (!loaded.value || !isNews) return
      starting = null
      void start()
    },
  )

  /** Address of a skin's picture. A view that asks for it follows `revision`, if the skin is of this device. */
  function imageUrl(
    type: SkinType,
    skin: Pick<SkinRecord, 'name' | 'base' | 'local' | 'ext'>,
    asset: string,
  ): string {
    if (localSkinIdOf(skin)) void revision.value
    return skinAssetUrl(skinBaseUrl(type, skin), asset, skin.ext)
  }

  /** Tells whoever imports which sources are on the device already. */
  function hashIndex(): Map<string, LocalSkinMeta> {
    return new Map(
      skins.value.flatMap((skin) => (skin.sourceHash ? [[skin.sourceHash, skin] as const] : [])),
    )
  }

  /** Writes the chosen skins into the settings anew, which makes the boards load their pictures again. */
  function refreshCurrent(ids: readonly string[] | null = null): void {
    let isChanged = false
    for (const type of SKIN_TYPES) {
      const id = chosenId(type)
      if (id === null || (ids && !ids.includes(id))) continue
      const key = skinSettingKey(type)
      const meta = byId(id)
      uiSettings[key] = meta ? toSkinDescriptor(localSkinDescriptor(meta)) : { ...uiSettings[key] }
      isChanged = true
    }
    if (isChanged) settings.save()
  }

  function useBuiltInFor(id: string): void {
    if (chosenId('board') === id) uiSettings.boardSkin = defaultBoardSkin()
    if (chosenId('piece') === id) uiSettings.pieceSkin = defaultPieceSkin()
    settings.markChanged()
  }

  function list(changed: readonly LocalSkinMeta[]): void {
    const ids = new Set(changed.map(({ id }) => id))
    skins.value = sorted([...changed, ...skins.value.filter(({ id }) => !ids.has(id))])
  }

  return {
    skins,
    loaded,
    revision,
    boardSkins,
    pieceSkins,
    start,
    prepareAll,
    select,
    add,
    update,
    remove,
    readFiles,
    byId,
    isStored,
    isInUse,
    imageUrl,
    hashIndex,
    refreshCurrent,
  }
})

function sorted(skins: readonly LocalSkinMeta[]): LocalSkinMeta[] {
  return skins.toSorted((one, other) => (other.createdAt || 0) - (one.createdAt || 0))
}
