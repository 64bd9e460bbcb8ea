/*
 * Keeps the state of one skin while it is edited: the current draft next to the version known to
 * be on the device. Replacing or resetting a picture puts a new draft in place. Saving finishes
 * the draft with the image work, writes it, and makes the result the stored version. Applying the
 * skin saves it first if anything is unsaved, while exporting finishes the draft without storing
 * it. After the surrounding scope is disposed, no new image work starts, and late results no
 * longer change the draft or show a message.
 */
import { showFailToast, showSuccessToast, showToast } from 'vant'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { GRID_CONFIDENCE_MIN } from '@/core/grid/detectBoardGrid'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import { noticeWhile } from '@/ui/popups/noticeWhile'
import type { SkinImageWork } from '../images/skinImageOperations'
import { useLocalSkinsStore } from '../localSkins'
import { exportFileName, exportSkinZip } from '../packs/exportSkinZip'
import { finishSkin } from './bakeShadow'
import { withoutBoardPicture } from './boardDraft'
import { type OpenedSkin, readSkin } from './openSkin'
import { readPicture } from './readPicture'
import { type SkinDraft, draftOf, withPicture } from './skinDraft'
import { useDraftLook } from './useDraftLook'

export type SkinEditor = ReturnType<typeof useSkinEditor>

/** An opened skin, what has been changed of it, and what can be done with it. */
export function useSkinEditor(
  { draft: opened, isNew }: OpenedSkin,
  { run }: SkinImageWork,
  onAdded: (id: string) => void,
) {
  const skins = useLocalSkinsStore()
  const { id, type } = opened.meta

  const draft = shallowRef(opened)
  /** What of it is on the device; null for nothing. */
  const stored = shallowRef(isNew ? null : opened)
  // Compared by reference, so a change has to put a new object into `draft`; altering the old one
  // in place would neither trigger the shallow ref nor count as unsaved.
  const isDirty = computed(() => draft.value !== stored.value)
  const isInUse = computed(() => !isDirty.value && skins.isInUse(id))
  /** Pictures are being worked on, or handed out. */
  const isBusy = ref(false)
  const isSaving = ref(false)

  let isClosed = false
  onScopeDispose(() => {
    isClosed = true
  })
  /** Work that goes on after the end would start another worker. */
  const images: SkinImageWork = {
    run: (name, ...args) => (isClosed ? Promise.reject(new Error('disposed')) : run(name, ...args)),
  }

  /** Null after a failure, which the user is told of unless they have left. */
  async function attempt<Result>(
    failureKey: string,
    work: () => Promise<Result>,
  ): Promise<Result | null> {
    try {
      return await work()
    } catch (error) {
      // Work cut short by leaving rejects as well, and that is no failure to report.
      if (isClosed) return null
      console.warn('[skins] 皮肤编辑失败', error)
      showFailToast(translate(failureKey))
      return null
    }
  }

  const finish = (changed: SkinDraft) =>
    noticeWhile(translate('localSkin.shadowBaking'), finishSkin(changed, images))

  /** Changes that are made meanwhile stay, unsaved. */
  async function save(): Promise<boolean> {
    if (isSaving.value) return false
    isSaving.value = true
    // The draft can be replaced during the awaits below. This reference tells afterwards whether
    // it was.
    const saved = draft.value
    const isFirst = stored.value === null
    const skin = await attempt('localSkin.imageFailed', () => finish(saved))
    // A null skin skips the storing, so a failure shows one message: that of the step that failed.
    const meta =
      skin &&
      (await attempt('localSkin.saveFailed', async () => {
        if (!isFirst) return skins.update(skin.meta, skin.files)
        const [added] = await skins.add([skin])
        return added
      }))
    isSaving.value = false
    if (!skin || !meta || isClosed) return false

    stored.value = draftOf({ meta, files: skin.files })
    // Only an untouched draft gives way to the stored one. A newer draft stays, differs from
    // `stored`, and so remains unsaved.
    if (draft.value === saved) draft.value = stored.value
    if (isFirst) onAdded(id)
    showSuccessToast(translate('localSkin.saved'))
    return true
  }

  // Another page may have stored it anew: changes that are made here begin with that. Or it has deleted the skin, which
  // is whole only here then.
  watch(
    () => skins.byId(id),
    async (meta) => {
      // With nothing stored, the draft counts as unsaved, and the next save adds the skin instead
      // of updating it.
      if (!meta) stored.value = null
      const before = draft.value
      // During a save the change may be our own, and `save` sets both refs itself. Unsaved edits
      // must not be overwritten by what another page stored.
      if (!meta || isSaving.value || isDirty.value) return
      const changed = await readSkin(meta).catch(() => null)
      // An edit made while the files were being read wins over them.
      if (!changed || draft.value !== before) return
      stored.value = changed
      draft.value = changed
    },
  )

  async function use(): Promise<void> {
    // A failed lookup counts as not stored. Clearing `stored` makes the draft dirty, so the next
    // line saves the skin before it is selected.
    if (!isDirty.value && !(await skins.isStored(id).catch(() => false))) stored.value = null
    if (isDirty.value && !(await save())) return
    // Looked up only after the save, which may have changed the entry.
    const meta = skins.byId(id)
    if (!meta) return
    await skins.select(meta)
    if (!isClosed) showSuccessToast(translate('localSkin.applied'))
  }

  async function exportSkin(): Promise<void> {
    isBusy.value = true
    await attempt('localSkin.exportFailed', async () => {
      const { meta, files } = await finish(draft.value)
      platform.downloadBlob(await exportSkinZip(meta, files), exportFileName(meta))
    })
    isBusy.value = false
  }

  async function replacePicture(asset: string, file: File): Promise<void> {
    isBusy.value = true
    const change = await attempt('localSkin.imageFailed', () =>
      readPicture(draft.value, asset, file, images),
    )
    isBusy.value = false
    if (!change || isClosed) return
    // Applied to the draft as it is now, not as it was when reading began, so edits made in
    // between are kept.
    draft.value = change(draft.value)
    // A draft without a confidence counts as certain and brings no warning.
    const { gridConfidence = 1 } = draft.value.meta
    if (asset === 'board' && gridConfidence < GRID_CONFIDENCE_MIN) {
      showToast(translate('localSkin.gridUnsure'))
    }
  }

  function resetPicture(asset: string): void {
    draft.value =
      asset === 'board' ? withoutBoardPicture(draft.value) : withPicture(draft.value, asset, null)
  }

  return {
    id,
    type,
    draft,
    look: useDraftLook(draft),
    isDirty,
    isInUse,
    isBusy,
    isSaving,
    save,
    use,
    exportSkin,
    replacePicture,
    resetPicture,
  }
}
