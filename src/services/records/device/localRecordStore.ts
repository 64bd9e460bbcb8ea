/*
 * Joins the record files, the collections file and the deletion plan into one store. Public calls
 * copy their input, then wait in a single promise queue, so each task sees the finished work of
 * those before it; only `detail` reads a file without waiting. The inner helpers call the files
 * directly and rely on being run inside a queued task. Deleting a collection either plans first
 * and then carries the plan out, or removes it alone and takes its id out of the records.
 */
import type { Collection } from '@/core/records/collection'
import type { GameRecord, RecordFields, RecordPatch } from '@/core/records/gameRecord'
import { cloneJson } from '@/core/records/jsonValue'
import type { NativeRecordFiles } from '../../platform/adapter'
import type { DeletionCounts } from '../collectionsApi'
import {
  type LocalCollectionFields,
  type LocalCollectionPatch,
  createLocalCollections,
} from './localCollections'
import { type DeletionScope, type LocalDeletionPlan, planLocalDeletion } from './localDeletion'
import { changeLocalRecord, newLocalRecord } from './localRecord'
import { createLocalRecordFiles } from './localRecordFiles'

const PROGRESS_STEP = 20

export type ProgressListener = (done: number, total: number) => void

export interface LocalDeletion extends DeletionCounts {
  /** The ids of the deleted records. */
  deleted: string[]
}

export type LocalRecordStore = ReturnType<typeof createLocalRecordStore>

/**
 * Records and collections that are kept on this device. Changes are made one after another in the
 * order of their calls. Whatever comes in or goes out is a copy.
 */
export function createLocalRecordStore(
  nativeFiles: NativeRecordFiles,
  newUuid: () => string = () => crypto.randomUUID(),
) {
  // Called from a timer, long after `flushIndex` below has been set. The flush takes its place in
  // the queue like any change.
  const records = createLocalRecordFiles(nativeFiles, () => void flushIndex())
  const collections = createLocalCollections(nativeFiles)
  let lastTask: Promise<unknown> = Promise.resolve()

  /** A failed task fails its caller, not the tasks behind it. */
  function queued<Result>(task: () => Promise<Result>): Promise<Result> {
    // A task must not await another `queued` call: the inner task would wait for the outer one,
    // which waits for it, and the queue would stand still.
    const result = lastTask.then(task)
    lastTask = result.catch(() => {})
    return result
  }

  const newId = () => `local-${newUuid()}`
  const flushIndex = () => queued(records.flush)

  const list = () =>
    queued(async () => {
      const rows = await records.list()
      // Newest first. ISO times in UTC have the same length and form, so comparing them as text
      // compares the times.
      return rows.toSorted((a, b) => b.updated_at.localeCompare(a.updated_at))
    })

  async function writeNew(fields: RecordFields): Promise<GameRecord> {
    const record = newLocalRecord(fields, newId())
    await records.write(record)
    return cloneJson(record)
  }

  function create(fields: RecordFields): Promise<GameRecord> {
    // Copied at the call, not when its turn comes: the caller may change the object while the task
    // waits.
    const given = cloneJson(fields)
    return queued(() => writeNew(given))
  }

  /** Stops at the first failure, and answers it beside what was created until then. */
  function createMany(
    fieldsList: readonly RecordFields[],
  ): Promise<{ records: GameRecord[]; error: unknown }> {
    const given = cloneJson(fieldsList)
    return queued(async () => {
      const created: GameRecord[] = []
      try {
        // If the third of five fails, the first two are answered with the error and the last two
        // aren't tried. The promise itself doesn't reject, so callers must look at `error`.
        for (const fields of given) created.push(await writeNew(fields))
        return { records: created, error: null }
      } catch (error) {
        return { records: created, error }
      }
    })
  }

  function update(patch: RecordPatch): Promise<GameRecord> {
    const given = cloneJson(patch)
    return queued(async () => {
      // The patch is laid over the full record from its file. An unknown id throws here, before
      // anything is written.
      const record = changeLocalRecord(await records.read(given.id), given)
      await records.write(record)
      return cloneJson(record)
    })
  }

  /** Ids that can't be deleted are answered too. */
  function deleteMany(
    ids: readonly string[],
    onProgress?: ProgressListener,
  ): Promise<{ deleted: string[]; failed: string[] }> {
    // A second removal of the same id could fail and put it in both lists. The total in the
    // progress counts distinct ids too.
    const distinct = [...new Set(ids)]
    return queued(async () => {
      const deleted: string[] = []
      const failed: string[] = []
      for (const [place, id] of distinct.entries()) {
        const isDeleted = await records.remove(id).then(
          () => true,
          () => false,
        )
        if (isDeleted) deleted.push(id)
        else failed.push(id)
        const done = place + 1
        // 45 ids report at 20, 40 and 45; 40 ids report at 20 and 40, the end only once. An empty
        // list reports nothing.
        if (done % PROGRESS_STEP === 0 || done === distinct.length) {
          onProgress?.(done, distinct.length)
        }
      }
      return { deleted, failed }
    })
  }

  function createCollection(given: string | LocalCollectionFields): Promise<Collection> {
    const fields = typeof given === 'string' ? { title: given } : cloneJson(given)
    return queued(() => collections.create(fields, newId()))
  }

  function updateCollection(patch: LocalCollectionPatch): Promise<Collection> {
    const given = cloneJson(patch)
    return queued(() => collections.update(given))
  }

  async function plan(scope: DeletionScope): Promise<LocalDeletionPlan> {
    return planLocalDeletion(await collections.read(), await records.list(), scope)
  }

  async function planOne(id: string, scope: DeletionScope): Promise<LocalDeletionPlan> {
    const deletion = await plan({ ...scope, roots: [id] })
    // Looks in `removed`, not `deletedIds`, because the latter may also name collections of the
    // server.
    if (!deletion.removed.has(id)) throw new Error('Local collection not found')
    return deletion
  }

  async function carryOut(deletion: LocalDeletionPlan): Promise<LocalDeletion> {
    const { doomed, stripped, deletedIds, removed, counts } = deletion
    // Records come first and the collections file last. If a step fails, the collections are still
    // there and the deletion can be called again; records already changed stay changed.
    for (const id of doomed) await records.remove(id)
    for (const id of stripped) await takeOut(id, deletedIds)
    // Nothing of this device may go when the scope names only collections of the server. Records
    // can lose memberships all the same.
    if (removed.size > 0) await collections.write(deletion.remaining)
    return { ...counts, deleted: doomed }
  }

  async function takeOut(recordId: string, collectionIds: ReadonlySet<string>): Promise<void> {
    // Rows of the list come without their games, so the full record is read: writing a row back
    // would lose the moves. `updated_at` stays as it was, and with it the record's place in the
    // list.
    const record = await records.read(recordId)
    const collection_ids = (record.collection_ids ?? []).filter((id) => !collectionIds.has(id))
    await records.write({ ...record, collection_ids })
  }

  /** Alone, a collection leaves what it held: collections move up, records lose the membership. */
  async function removeAlone(id: string): Promise<void> {
    // Throws for an unknown id before any record is touched.
    await collections.remove(id)
    for (const row of await records.list()) {
      if (row.collection_ids?.includes(id)) await takeOut(row.id, new Set([id]))
    }
  }

  function deleteCollection(
    id: string,
    { withRecords = false, ...scope }: DeletionScope & { withRecords?: boolean } = {},
  ): Promise<LocalDeletion | void> {
    return queued(async () => (withRecords ? carryOut(await planOne(id, scope)) : removeAlone(id)))
  }

  const deleteCollectionPreview = (id: string, scope: DeletionScope = {}) =>
    queued(async () => (await planOne(id, scope)).counts)

  /** Several trees at once. A dry run only counts. */
  function deleteCollectionTree({
    dryRun = false,
    ...scope
  }: DeletionScope & { dryRun?: boolean } = {}): Promise<DeletionCounts & { deleted?: string[] }> {
    return queued(async () => {
      // Unlike `planOne`, this doesn't check that the roots are on this device. A dry run waits in
      // the queue too, so it counts what earlier calls have left.
      const deletion = await plan(scope)
      return dryRun ? deletion.counts : carryOut(deletion)
    })
  }

  return {
    list,
    flushIndex,
    detail: records.read,
    create,
    createMany,
    update,
    delete: (id: string) => queued(() => records.remove(id)),
    deleteMany,
    collections: () => queued(collections.read),
    createCollection,
    updateCollection,
    deleteCollection,
    deleteCollectionPreview,
    deleteCollectionTree,
  }
}
