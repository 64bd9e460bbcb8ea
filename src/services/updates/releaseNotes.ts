import { type JsonObject, isJsonObject, textOf, trimText } from '@/core/records/jsonValue'
import { pickLocalized } from '../pickLocalized'

/** What one version brought. */
export interface ReleaseNote {
  id: string
  version: string | null
  build: number | null
  bundleSeq: number | null
  publishedAt: string | null
  points: string[]
}

/** The versions that an update passed over: packages by their build, web bundles by their number. */
export interface ReleaseRange {
  fromBuild: number
  toBuild: number
  fromBundle: number
  toBundle: number
}

/** Reads what the server sent; versions that are hidden or say nothing are left out. */
export function parseReleaseNotes(items: unknown, locale: string): ReleaseNote[] {
  if (!Array.isArray(items)) return []
  return items
    .filter(isJsonObject)
    .filter(({ visible }) => visible !== false)
    .map((item) => parseReleaseNote(item, locale))
    .filter(({ points }) => points.length > 0)
}

function parseReleaseNote(item: JsonObject, locale: string): ReleaseNote {
  const { id, version, build, bundle_seq, published_at, items_i18n } = item
  const points = [pickLocalized(items_i18n, locale, [])].flat()
  return {
    id: String(id ?? [version, build, bundle_seq, published_at].join('|')),
    version: textOf(version) || null,
    build: wholeNumber(build),
    bundleSeq: wholeNumber(bundle_seq),
    publishedAt: textOf(published_at) || null,
    points: points.map(trimText).filter(Boolean),
  }
}

/** The newest versions between two builds, and how many there are in all. 0 shows every one. */
export function releaseNotesBetween(
  notes: readonly ReleaseNote[],
  fromBuild: number,
  toBuild: number,
  max = 5,
): { shown: ReleaseNote[]; total: number } {
  const found = notes.filter(({ build }) => isBetween(build, fromBuild, toBuild)).toSorted(byAge)
  return { shown: max > 0 ? found.slice(0, max) : found, total: found.length }
}

export function releaseNotesInRange(
  notes: readonly ReleaseNote[],
  range: ReleaseRange | null,
): ReleaseNote[] {
  if (!range) return []
  const { fromBuild, toBuild, fromBundle, toBundle } = range
  return notes
    .filter(
      ({ build, bundleSeq }) =>
        isBetween(build, fromBuild, toBuild) || isBetween(bundleSeq, fromBundle, toBundle),
    )
    .toSorted(byAge)
}

const isBetween = (value: number | null, from: number, to: number) =>
  value !== null && value > from && value <= to

/** The newest first. */
function byAge(a: ReleaseNote, b: ReleaseNote): number {
  return (
    (b.build ?? -1) - (a.build ?? -1) ||
    (b.bundleSeq ?? -1) - (a.bundleSeq ?? -1) ||
    compareTexts(b.publishedAt ?? '', a.publishedAt ?? '')
  )
}

function compareTexts(a: string, b: string): number {
  if (a === b) return 0
  return a < b ? -1 : 1
}

function wholeNumber(value: unknown): number | null {
  if (value === null || value === undefined || value === '') return null
  const number = Math.trunc(Number(value))
  return Number.isFinite(number) ? number : null
}
