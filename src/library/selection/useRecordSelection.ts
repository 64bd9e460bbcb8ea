/*
 * Holds the chosen records by their id, with a flag for whether choosing is on. Every change puts
 * a new map in the place of the old one, and entering or leaving empties it and ends the tickets
 * given out before.
 */
import { computed, ref, shallowRef } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { GameRecord } from '@/core/records/gameRecord'

export type RecordSelection = ReturnType<typeof useRecordSelection>

/** The records that were chosen from a list. They stay chosen while other pages are shown. */
export function useRecordSelection() {
  const active = ref(false)
  // A shallow ref notices only a new map, not a change within it.
  const chosen = shallowRef<ReadonlyMap<string, GameRecord>>(new Map())
  const selected = computed(() => [...chosen.value.values()])
  const choices = latestOnly()

  const has = (id: string) => chosen.value.has(id)

  function toggle(record: GameRecord): void {
    if (has(record.id)) deselect([record.id])
    else selectMany([record])
  }

  function selectMany(records: readonly GameRecord[]): void {
    const added = records.map((record): [string, GameRecord] => [record.id, record])
    chosen.value = new Map([...chosen.value, ...added])
  }

  function deselect(ids: readonly string[]): void {
    const left = new Map(chosen.value)
    for (const id of ids) left.delete(id)
    chosen.value = left
  }

  // Without the check of the length an empty page would count as fully chosen.
  const allSelected = (records: readonly GameRecord[]) =>
    records.length > 0 && records.every(({ id }) => has(id))

  // A page that is chosen in part is completed first; only the next call drops it.
  function togglePage(records: readonly GameRecord[]): void {
    if (allSelected(records)) deselect(records.map(({ id }) => id))
    else selectMany(records)
  }

  function clear(): void {
    choices.cancel()
    chosen.value = new Map()
  }

  function enter(): void {
    clear()
    active.value = true
  }

  function exit(): void {
    clear()
    active.value = false
  }

  /** The answer holds as long as what is being chosen now. */
  function ticket(): () => boolean {
    // Choosing or dropping single records doesn't end a ticket, but clear does.
    const isSame = choices.ticket()
    return () => active.value && isSame()
  }

  return {
    active,
    selected,
    has,
    toggle,
    deselect,
    allSelected,
    togglePage,
    selectMany,
    clear,
    enter,
    exit,
    ticket,
  }
}
