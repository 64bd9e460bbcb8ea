import type { SkinImageRunner } from '../images/skinImageOperations'
import { storedExt } from '../images/storedExt'
import type { LocalSkin, LocalSkinMeta } from '../localSkin'
import { useLocalSkinsStore } from '../localSkins'
import { importSkinCandidate } from './importSkinCandidate'
import type { SkinCandidate } from './skinCandidate'
import type { SkinHashIndex } from './skinImport'

export interface SkinImportResult {
  saved: LocalSkinMeta[]
  /** Skins of earlier imports that the packs hold as well. */
  reused: LocalSkinMeta[]
  /** Saved boards whose lines weren't found for certain. */
  unsure: LocalSkinMeta[]
  /** How many packs failed. */
  failed: number
}

interface ImportWatcher {
  /** Asked between two packs; what was saved until then stays. */
  isStopped: () => boolean
  onPackDone: () => void
}

/** Converts and stores one pack after the other. One that fails doesn't keep the others out. */
export async function runSkinImport(
  candidates: readonly SkinCandidate[],
  runner: SkinImageRunner,
  { isStopped, onPackDone }: ImportWatcher,
): Promise<SkinImportResult> {
  const result: SkinImportResult = { saved: [], reused: [], unsure: [], failed: 0 }
  const ext = await storedExt(runner)
  const hashIndex = useLocalSkinsStore().hashIndex()
  for (const candidate of candidates) {
    if (isStopped()) break
    try {
      const { created, reused, lowConfidence } = await importSkinCandidate(
        candidate,
        runner,
        ext,
        hashIndex,
      )
      result.saved.push(...(await store(created, hashIndex)))
      result.reused.push(...reused)
      if (lowConfidence)
        result.unsure.push(...created.flatMap(({ meta }) => (meta.type === 'board' ? meta : [])))
    } catch (error) {
      if (isStopped()) break
      console.warn('[skins] 皮肤导入失败', candidate.title, error)
      result.failed += 1
    }
    onPackDone()
  }
  return result
}

/** What couldn't be stored isn't on the device: the next pack with the same sources is converted anew. */
async function store(created: readonly LocalSkin[], hashIndex: SkinHashIndex) {
  const skins = useLocalSkinsStore()
  try {
    return await skins.add(created)
  } catch (error) {
    for (const { meta } of created) {
      if (meta.sourceHash && !skins.byId(meta.id)) hashIndex.delete(meta.sourceHash)
    }
    throw error
  }
}
