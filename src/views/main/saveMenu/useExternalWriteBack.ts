import { showFailToast, showSuccessToast } from 'vant'
import { computed } from 'vue'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { KestruneInfo } from '@/core/kestrune/info'
import { isJsonObject } from '@/core/records/jsonValue'
import { type TreeSnapshot, snapshotTree } from '@/core/tree/treeSnapshot'
import { type ExternalRecordSource, useExternalRecordStore } from '@/library/files/externalRecord'
import type { translate } from '@/locales'
import { confirmed } from '@/ui/popups/confirmed'

export interface ExternalWriteBackOptions {
  t: typeof translate
  getGame: () => Xiangqi
  getInfo: () => KestruneInfo
  /** The file holds the game as it was then. */
  onSaved: (snapshot: TreeSnapshot) => void
}

export type ExternalWriteBack = ReturnType<typeof useExternalWriteBack>

/** Saves the game on the board back to the file that it was opened from. */
export function useExternalWriteBack({ t, getGame, getInfo, onSaved }: ExternalWriteBackOptions) {
  const store = useExternalRecordStore()
  const hasExternal = computed(() => store.source !== null)
  const canSaveExternal = computed(() => store.source?.writableFormat === true)
  let isSaving = false

  /** Answers whether the file was written. */
  async function saveExternal(): Promise<boolean> {
    const { source } = store
    if (!source?.writableFormat || isSaving) return false
    isSaving = true
    try {
      const title = t('library.writeBack')
      const message = t('library.writeBackConfirm', { name: source.name })
      return (
        (await confirmed({ title, message, confirmText: t('library.save') })) &&
        (await write(source))
      )
    } catch (error) {
      console.warn('[library] The file was not written', error)
      const isChanged = isJsonObject(error) && error.code === 'CONFLICT'
      showFailToast(t(`library.${isChanged ? 'fileChanged' : 'writeFailed'}`))
      return false
    } finally {
      isSaving = false
    }
  }

  async function write(source: ExternalRecordSource): Promise<boolean> {
    const { writeExternalGame } = await import('@/library/files/writeExternalGame')
    // Another game may be on the board by now.
    if (store.source !== source) return false

    const root = getGame().moveTree.getRoot()
    const snapshot = snapshotTree(root)
    const isWhole = !/\.pgn$/i.test(source.name) || root.countVariants() === 0
    const { book, revision, file } = await writeExternalGame(source, root, getInfo())
    source.onSaved(book, revision, file)
    if (store.source === source) {
      store.attach({ ...source, book, revision })
      // A PGN takes the main line only: the variations would still be lost with the board.
      if (isWhole) onSaved(snapshot)
    }
    showSuccessToast(t('library.originalSaved'))
    return true
  }

  return { hasExternal, canSaveExternal, saveExternal }
}
