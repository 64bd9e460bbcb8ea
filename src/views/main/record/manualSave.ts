import type { StoredCloudRecord } from './storedRecord'

/** What a game that is only saved on purpose looked like when it was saved last. */
export interface ManualSaveState {
  manualSave: boolean
  treeChanged: boolean
  /** The text of its tree; null when nobody knows it any more. */
  baseline: string | null
  /** How many moves it held. */
  count: number
}

export function manualSaveDecision({
  manualSave,
  treeChanged,
}: Pick<ManualSaveState, 'manualSave' | 'treeChanged'>): 'hold' | 'autosave' {
  return manualSave && treeChanged ? 'hold' : 'autosave'
}

export function baselineDiffers(baseline: string | null, text: string, whenNone = false): boolean {
  return baseline === null ? whenNone : baseline !== text
}

type StoredManualFields = Partial<
  Pick<StoredCloudRecord, 'meta' | 'dirty' | 'manual' | 'treeDirty' | 'baseMoves' | 'baseTree'>
>

/** Where the changes of the last visit began, by what the device kept of them. */
export function manualSaveBaseline(
  { meta, dirty, manual, treeDirty, baseMoves, baseTree }: StoredManualFields,
  current: { text: string; count: number },
): ManualSaveState {
  if (!(manual ?? meta?.meta?.source_file)) {
    return { manualSave: false, treeChanged: false, baseline: null, count: 0 }
  }
  if (dirty && treeDirty !== false) {
    const count = baseMoves ?? current.count
    return { manualSave: true, treeChanged: true, baseline: baseTree ?? null, count }
  }
  return { manualSave: true, treeChanged: false, baseline: current.text, count: current.count }
}
