/*
 * Leads an import through the steps of choosing, scanning, picking and importing. The three ways
 * to read differ in how they list their entries and in the failure text; all go through `read`,
 * which scans the entries, offers the packs found and draws their previews. `importPicked` then
 * imports what is picked, and `finish` applies and reports the result. Both kinds of work run
 * inside `work`, where new work replaces the old, so results are shown only after a check that the
 * work is still the current one.
 */
import { showFailToast, showSuccessToast, showToast } from 'vant'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { ArchiveError } from '@/core/archive/archiveError'
import { archiveExtension } from '@/core/archive/archiveName'
import type { ArchiveEntry } from '@/core/archive/openArchive'
import { SkinPackError } from '@/core/archive/skinPackError'
import { latestOnly } from '@/core/latestOnly'
import { translate } from '@/locales'
import { archiveErrorMessage } from '@/stores/archiveFile'
import type { SkinImageRunner } from '../images/skinImageOperations'
import { createSkinImageRunner } from '../images/skinImageRunner'
import type { LocalSkinMeta } from '../localSkin'
import { useLocalSkinsStore } from '../localSkins'
import { collectSkinFiles } from './collectSkinFiles'
import { readSkinZip } from './readSkinZip'
import { runSkinImport, type SkinImportResult } from './runSkinImport'
import { scanSkinCandidates } from './scanSkinCandidates'
import type { SkinCandidate } from './skinCandidate'
import { useThumbnailUrls } from './useThumbnailUrls'

const LONG_MESSAGE_MS = 5000

export interface ImportedSkins {
  saved: LocalSkinMeta[]
  /** Whether they are in use now. */
  applied: boolean
}

/** Skins on their way onto this device: files are read, the user picks from the packs in them, and those are imported. */
export function useSkinImport(onImported: (skins: ImportedSkins) => void) {
  const router = useRouter()
  const skins = useLocalSkinsStore()
  const thumbnails = useThumbnailUrls()

  const step = ref<'choose' | 'scanning' | 'pick' | 'importing'>('choose')
  const candidates = shallowRef<readonly SkinCandidate[]>([])
  // Packs with an error stay in the list to show their reason, but aren't among these keys.
  const readableKeys = computed(() =>
    candidates.value.filter(({ error }) => error === null).map(({ key }) => key),
  )
  const pickedKeys = ref<string[]>([])
  const progress = ref({ done: 0, total: 0 })

  const works = latestOnly()
  let runner: SkinImageRunner | null = null
  // When the owning scope ends, the work is cancelled, its runner disposed and the object URLs of
  // the previews revoked.
  onScopeDispose(stop)

  /**
   * Does some work that ends as soon as other work begins or everything is stopped. It has a runner of
   * its own: what it still asks for after that must not leave a worker behind, nor stop the others'.
   */
  async function work(
    next: 'scanning' | 'importing',
    run: (runner: SkinImageRunner, isStopped: () => boolean) => Promise<void>,
  ): Promise<void> {
    // Ends the earlier work's runner before the variable is overwritten; afterwards nothing here
    // could reach it.
    runner?.dispose()
    const ownRunner = createSkinImageRunner()
    runner = ownRunner
    const isCurrent = works.begin()
    step.value = next
    try {
      await run(ownRunner, () => !isCurrent())
    } finally {
      // Disposes its own runner and not `runner`, which may belong to later work by now. The
      // variable isn't emptied, so a runner can be disposed a second time by `stop` or by the next
      // work and has to bear that.
      ownRunner.dispose()
    }
  }

  // Leaves `step` and the candidates as they are; `reset` puts those back as well.
  function stop(): void {
    works.cancel()
    thumbnails.clear()
    runner?.dispose()
  }

  /** Holds none of the files any more. */
  function reset(): void {
    stop()
    step.value = 'choose'
    candidates.value = []
  }

  // `list` may push archives that it couldn't open into `unreadable`; they are shown after the
  // scanned packs instead of failing the whole read.
  const read = (
    list: (unreadable: SkinCandidate[]) => Promise<readonly ArchiveEntry[]>,
    failureText: (error: unknown) => string = () => translate('localSkin.readFailed'),
  ) =>
    work('scanning', async (ownRunner, isStopped) => {
      try {
        const unreadable: SkinCandidate[] = []
        const entries = await list(unreadable)
        await skins.start()
        const found = [...(await scanSkinCandidates(entries)), ...unreadable]
        // Newer work may have begun during the awaits above, and its list must not be overwritten
        // by this one.
        if (isStopped()) return
        if (found.length > 0) {
          candidates.value = found
          // Must follow the line above, since `readableKeys` is computed from the candidates.
          // Every readable pack starts out picked.
          pickedKeys.value = readableKeys.value
          // Set before the previews are drawn, so the user can pick while they appear. Starting
          // the import then disposes this runner and ends the drawing.
          step.value = 'pick'
          await thumbnails.draw(found, ownRunner, isStopped)
          return
        }
        showToast(translate('localSkin.nothingFound'))
      } catch (error) {
        if (isStopped()) return
        console.warn('[skins] 读取皮肤文件失败', error)
        showFailToast(failureText(error))
      }
      // Reached when nothing was found or reading failed, and only by work that is still current.
      step.value = 'choose'
    })

  const importPicked = () =>
    work('importing', async (ownRunner, isStopped) => {
      // Keeps the order of the list, not the order in which the packs were picked.
      const picked = candidates.value.filter(({ key }) => pickedKeys.value.includes(key))
      progress.value = { done: 0, total: picked.length }
      const result = await runSkinImport(picked, ownRunner, {
        isStopped,
        onPackDone: () => (progress.value.done += 1),
      })
      // Stopped work neither applies its skins nor shows a message.
      if (!isStopped()) await finish(result, picked.length === 1)
    })

  /** A single pack is put to use at once, and its board set right by hand where that is needed. */
  async function finish(result: SkinImportResult, isSingle: boolean): Promise<void> {
    const { saved, reused, unsure, failed } = result
    // Skins that were on the device already are applied too, so importing a known pack again still
    // puts it to use. A single failure, or more than one picked pack, applies nothing.
    const applied = isSingle && failed === 0 ? [...saved, ...reused] : []
    for (const skin of applied) await skins.select(skin)
    onImported({ saved, applied: applied.length > 0 })
    showResult(result, isSingle)
    if (isSingle && unsure.length > 0) {
      // Only the first of the unsure skins is opened, and the navigation isn't waited for.
      void router.push({ name: 'skinEditor', params: { id: unsure[0].id } })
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
      read((unreadable) =>
        collectSkinFiles(files, translate('localSkin.defaultTitle'), unreadable),
      ),
    readEntries: (entries: readonly ArchiveEntry[]) => read(async () => entries),
    importPicked,
  }
}

async function listArchive(file: File): Promise<ArchiveEntry[]> {
  const kind = archiveExtension(file.name)
  // Refused by the name alone, before the file is read.
  if (kind === 'rar' || kind === '7z') throw new ArchiveError('web-unsupported')
  return readSkinZip(file)
}

function archiveFailureText(error: unknown): string {
  if (error instanceof ArchiveError) return archiveErrorMessage(error)
  // A file that isn't a zip gets its own text; other errors fall back on the general one.
  const isOther = error instanceof SkinPackError && error.code === 'not-zip'
  return translate(isOther ? 'localSkin.notZip' : 'localSkin.readFailed')
}

/** In one message, since a second one would take the place of the first. */
function showResult({ saved, unsure, failed }: SkinImportResult, isSingle: boolean): void {
  // A single pack needs no hint, since `finish` opens the editor for it.
  const next =
    unsure.length > 0 && !isSingle
      ? `\n${translate('localSkin.needCalibration', { n: unsure.length })}`
      : ''
  const words = (result: string) => ({
    message: result + next,
    ...(next ? { duration: LONG_MESSAGE_MS } : {}),
  })
  // A failure outweighs what was saved. A single pack that was already there still counts as a
  // success, so the last message is left for several packs without anything new.
  if (failed > 0) showFailToast(words(translate('localSkin.importPartial', { failed })))
  else if (saved.length > 0 || isSingle) {
    showSuccessToast(words(translate('localSkin.imported', { n: saved.length })))
  } else showToast(words(translate('localSkin.alreadyImported')))
}
