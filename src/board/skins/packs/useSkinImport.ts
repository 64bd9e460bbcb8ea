import { showFailToast, showSuccessToast, showToast } from 'vant'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { ArchiveError } from '@/core/archive/archiveError'
import { archiveExtension } from '@/core/archive/archiveName'
import type { ArchiveEntry } from '@/core/archive/openArchive'
import { SkinPackError } from '@/core/archive/skinPackError'
import { translate } from '@/locales'
import { archiveErrorMessage } from '@/stores/archiveFile'
import { createSkinImageRunner } from '../images/skinImageRunner'
import type { LocalSkinMeta } from '../localSkin'
import { useLocalSkinsStore } from '../localSkins'
import { collectSkinFiles } from './collectSkinFiles'
import { readSkinZip } from './readSkinZip'
import { runSkinImport, type SkinImportResult } from './runSkinImport'
import { scanSkinCandidates } from './scanSkinCandidates'
import type { SkinCandidate } from './skinCandidate'
import { useThumbnailUrls } from './useThumbnailUrls'

export interface ImportedSkins {
  saved: LocalSkinMeta[]
  /** Whether they are in use now. */
  applied: boolean
}

/** Skins on their way onto this device: files are read, the user picks from the packs in them, and those are imported. */
export function useSkinImport(onImported: (skins: ImportedSkins) => void) {
  const router = useRouter()
  const skins = useLocalSkinsStore()
  const runner = createSkinImageRunner()
  const thumbnails = useThumbnailUrls(runner)

  const step = ref<'choose' | 'scanning' | 'pick' | 'importing'>('choose')
  const candidates = shallowRef<readonly SkinCandidate[]>([])
  const readableKeys = computed(() =>
    candidates.value.filter(({ error }) => error === null).map(({ key }) => key),
  )
  const pickedKeys = ref<string[]>([])
  const progress = ref({ done: 0, total: 0 })

  let generation = 0
  onScopeDispose(stop)

  /** Answers a question that is true as soon as something else has begun, or everything was stopped. */
  function begin(next: 'scanning' | 'importing'): () => boolean {
    const own = ++generation
    step.value = next
    return () => own !== generation
  }

  function stop(): void {
    generation += 1
    thumbnails.clear()
    runner.dispose()
  }

  /** Holds none of the files any more. */
  function reset(): void {
    stop()
    step.value = 'choose'
    candidates.value = []
  }

  async function read(
    list: () => Promise<readonly ArchiveEntry[]>,
    failureText: (error: unknown) => string = () => translate('localSkin.readFailed'),
  ): Promise<void> {
    const isStopped = begin('scanning')
    try {
      const entries = await list()
      await skins.start()
      const found = await scanSkinCandidates(entries)
      if (isStopped()) return
      if (found.length > 0) {
        candidates.value = found
        pickedKeys.value = readableKeys.value
        step.value = 'pick'
        await thumbnails.draw(found, isStopped)
        return
      }
      showToast(translate('localSkin.nothingFound'))
    } catch (error) {
      if (isStopped()) return
      console.warn('[skins] 读取皮肤文件失败', error)
      showFailToast(failureText(error))
    }
    step.value = 'choose'
  }

  async function importPicked(): Promise<void> {
    const picked = candidates.value.filter(({ key }) => pickedKeys.value.includes(key))
    const isStopped = begin('importing')
    progress.value = { done: 0, total: picked.length }
    const result = await runSkinImport(picked, runner, {
      isStopped,
      onPackDone: () => (progress.value.done += 1),
    })
    if (isStopped()) return

    const isSingle = picked.length === 1
    const applied = isSingle && result.failed === 0 ? [...result.saved, ...result.reused] : []
    for (const skin of applied) await skins.select(skin)
    onImported({ saved: result.saved, applied: applied.length > 0 })
    showResult(result, isSingle)
    const [unsure, ...others] = result.unsure
    if (isSingle && unsure && others.length === 0) {
      void router.push({ name: 'skinEditor', params: { id: unsure.id } })
    } else if (unsure) {
      showToast(translate('localSkin.needCalibration', { n: result.unsure.length }))
    }
  }

  return {
    step,
    candidates,
    readableKeys,
    pickedKeys,
    thumbnails: thumbnails.urls,
    progress,
    stop,
    reset,
    readArchive: (file: File) => read(() => listArchive(file), archiveFailureText),
    readFiles: (files: readonly File[]) =>
      read(() => collectSkinFiles(files, translate('localSkin.defaultTitle'))),
    readEntries: (entries: readonly ArchiveEntry[]) => read(async () => entries),
    importPicked,
  }
}

async function listArchive(file: File): Promise<ArchiveEntry[]> {
  const kind = archiveExtension(file.name)
  if (kind === 'rar' || kind === '7z') throw new ArchiveError('web-unsupported')
  return readSkinZip(file)
}

function archiveFailureText(error: unknown): string {
  if (error instanceof ArchiveError) return archiveErrorMessage(error)
  const isOther = error instanceof SkinPackError && error.code === 'not-zip'
  return translate(isOther ? 'localSkin.notZip' : 'localSkin.readFailed')
}

function showResult({ saved, failed }: SkinImportResult, isSingle: boolean): void {
  if (failed > 0) showFailToast(translate('localSkin.importPartial', { failed }))
  else if (saved.length > 0 || isSingle) {
    showSuccessToast(translate('localSkin.imported', { n: saved.length }))
  } else showToast(translate('localSkin.alreadyImported'))
}
