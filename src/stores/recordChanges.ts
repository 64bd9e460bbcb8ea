import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { GameRecord, RecordFields } from '@/core/records/gameRecord'
import { OPEN_RECORD_KEY, recordIdOf } from '@/services/boardTexts'
import { forgetKeptRecord, readKeptText } from '@/services/keptBoards'

const SHOWN_FIELDS = [
  'title',
  'red_player',
  'black_player',
  'result',
  'tags',
  'visibility',
  'share_token',
  'meta',
] as const

type ShownFields = Pick<GameRecord, (typeof SHOWN_FIELDS)[number]>

export type RecordChange =
  | { id: string; patch: Partial<ShownFields> & Pick<GameRecord, 'version'> }
  /** A record of this device has become one of the server. */
  | { id: string; replacement: GameRecord }
  | { removed: string[] }

/** Tells every open view what became of a record. */
export const useRecordChangesStore = defineStore('recordChanges', () => {
  const change = shallowRef<RecordChange | null>(null)

  /** Passes on those fields of the saved record that had been sent. */
  function publish(record: GameRecord, sent: RecordFields): void {
    const isSent = (name: string) => name in sent && name in record
    // The link comes and goes with the visibility.
    const names = SHOWN_FIELDS.filter((name) =>
      isSent(name === 'share_token' ? 'visibility' : name),
    )
    if (names.length === 0 && !sent.content) return
    const patch: Partial<ShownFields> = Object.fromEntries(
      names.map((name) => [name, record[name]]),
    )
    change.value = { id: record.id, patch: { ...patch, version: record.version } }
  }

  function replace(id: string, replacement: GameRecord): void {
    change.value = { id, replacement }
  }

  function removed(ids: readonly string[]): void {
    const gone = ids.filter(Boolean)
    if (gone.length === 0) return
    change.value = { removed: gone }
    gone.forEach(forgetKeptRecord)
  }

  return { change, publish, replace, removed, openRecordId }
})

/** The id of the record that the analysis screen has, or will begin with. */
const openRecordId = () => recordIdOf(readKeptText(OPEN_RECORD_KEY))
