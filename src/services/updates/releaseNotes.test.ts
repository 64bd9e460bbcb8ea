/*
 * Checks how raw release notes are parsed, and how they are then selected by build or web bundle,
 * newest first.
 */
import { expect, it } from 'vitest'
import { parseReleaseNotes, releaseNotesBetween, releaseNotesInRange } from './releaseNotes'

const item = (build: number, fields: object = {}) => ({
  build,
  items_i18n: { 'en-US': [`${build}`] },
  ...fields,
})

it('leaves out versions that are hidden or say nothing', () => {
  const items = [
    item(1, { visible: false }),
    item(2, { items_i18n: { 'en-US': [' ', 7] } }),
    'text',
    item(3, { items_i18n: { 'en-US': ' one point ' }, bundle_seq: '', version: '1.2' }),
  ]
  // Without an id of its own, a note gets version, build, bundle and date joined by bars, and the
  // last two are empty here.
  expect(parseReleaseNotes(items, 'en-US')).toEqual([
    {
      id: '1.2|3||',
      version: '1.2',
      build: 3,
      bundleSeq: null,
      publishedAt: null,
      points: ['one point'],
    },
  ])
  expect(parseReleaseNotes({ items }, 'en-US')).toEqual([])
})

it('finds the newest versions that an update brings', () => {
  const notes = parseReleaseNotes(
    Array.from({ length: 12 }, (_, index) => item(100 + index)),
    'en-US',
  )
  const { shown, total } = releaseNotesBetween(notes, 100, 110)
  // The lower bound is left out and the upper one counts: builds 101 to 110 make 10, of which 5
  // are shown by default.
  expect([shown.map(({ build }) => build), total]).toEqual([[110, 109, 108, 107, 106], 10])
  expect(releaseNotesBetween(notes, 100, 110, 0).shown).toHaveLength(10)
  expect(releaseNotesBetween(notes, 110, 110).total).toBe(0)
})

it('finds versions by their package or their web bundle', () => {
  const items = [item(7), item(9, { bundle_seq: 31 }), item(8, { bundle_seq: 30 })]
  const notes = parseReleaseNotes(items, 'en-US')
  // Build 7 lies within the packages, build 9 comes in by its bundle 31, and bundle 30 is the
  // excluded lower bound.
  const range = { fromBuild: 6, toBuild: 7, fromBundle: 30, toBundle: 31 }
  expect(releaseNotesInRange(notes, range).map(({ build }) => build)).toEqual([9, 7])
})
