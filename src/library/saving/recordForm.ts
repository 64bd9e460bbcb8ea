import type {
  GameRecord,
  RecordFields,
  RecordMeta,
  RecordVisibility,
} from '@/core/records/gameRecord'
import { textOf } from '@/core/records/jsonValue'
import { changesOf } from '../changesOf'
import { resultText } from '../items/recordItem'

/** What is known of a game before it is saved. */
export type RecordInfo = Partial<
  Pick<
    GameRecord,
    'title' | 'red_player' | 'black_player' | 'result' | 'tags' | 'visibility' | 'version' | 'meta'
  >
>

/** What the free metadata of a record says about its game. */
export const GAME_DETAILS = ['event', 'date', 'round', 'place'] as const

type GameDetail = (typeof GAME_DETAILS)[number]

export interface RecordForm {
  title: string
  red: string
  black: string
  result: string
  tags: string
  visibility: RecordVisibility
  details: Record<GameDetail, string>
}

export function readRecordForm(info: RecordInfo | null, untitled: string): RecordForm {
  const detail = (name: GameDetail) => textOf(info?.meta?.[name])
  return {
    title: info?.title || untitled,
    red: info?.red_player ?? '',
    black: info?.black_player ?? '',
    result: resultText(info?.result ?? ''),
    tags: tagsText(info),
    visibility: info?.visibility ?? 'private',
    details: {
      event: detail('event'),
      date: detail('date'),
      round: detail('round'),
      place: detail('place'),
    },
  }
}

const tagsText = (info: RecordInfo | null) => info?.tags?.join(' ') ?? ''

export function hasDetails({ details }: RecordForm): boolean {
  return GAME_DETAILS.some((name) => details[name].trim())
}

export function recordFieldsOf(form: RecordForm, info: RecordInfo | null) {
  return {
    title: form.title || null,
    red_player: form.red || null,
    black_player: form.black || null,
    result: readResult(form, info) || null,
    tags: readTags(form, info),
    visibility: form.visibility,
    meta: writeDetails(form, info?.meta),
  } satisfies RecordFields
}

/** What nobody touched isn't sent: it may have been changed on another device since the record was read. */
export function changedFieldsOf(
  form: RecordForm,
  info: RecordInfo | null,
  untitled: string,
): RecordFields {
  const before = recordFieldsOf(readRecordForm(info, untitled), info)
  return changesOf(recordFieldsOf(form, info), before)
}

/** Puts what was written in the form on what the record says by now: another device may have changed it. */
export function carryOver(
  form: RecordForm,
  known: RecordInfo | null,
  present: RecordInfo,
  untitled: string,
): RecordForm {
  const before = readRecordForm(known, untitled)
  const fresh = readRecordForm(present, untitled)
  const details = { ...fresh.details, ...changesOf(form.details, before.details) }
  const tags = carryTagsOver(form, known?.tags ?? [], present)
  return { ...fresh, ...changesOf(form, before), details, tags }
}

/** Adds and removes what the user did. Where nobody else did, the text stays as it is being typed. */
function carryTagsOver(form: RecordForm, known: string[], present: RecordInfo): string {
  const tags = present.tags ?? []
  if (JSON.stringify(tags) === JSON.stringify(known)) return form.tags
  const written = readTags(form, { tags: known })
  const kept = tags.filter((tag) => written.includes(tag) || !known.includes(tag))
  const added = written.filter((tag) => !known.includes(tag) && !tags.includes(tag))
  return [...kept, ...added].join(' ')
}

/** A result that nobody touched stays as its file wrote it. */
function readResult({ result }: RecordForm, info: RecordInfo | null): string {
  const kept = info?.result ?? ''
  return result === resultText(kept) ? kept : result
}

/** Tags that nobody touched stay as they are: one of another program may hold a blank. */
function readTags({ tags }: RecordForm, info: RecordInfo | null): string[] {
  if (info?.tags && tags === tagsText(info)) return info.tags
  return tags.split(/[,，\s]+/).filter(Boolean)
}

/** Whatever else the metadata holds stays. */
function writeDetails({ details }: RecordForm, meta?: RecordMeta): RecordMeta {
  const written = { ...meta }
  for (const name of GAME_DETAILS) {
    const text = details[name].trim()
    if (text) written[name] = text
    else delete written[name]
  }
  return written
}
