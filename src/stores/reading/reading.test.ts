import { describe, expect, it } from 'vitest'
import { collectionReading } from './readingContext'
import {
  collectionReadRoute,
  listReadRoute,
  readingRoute,
  readingSpecFromRoute,
  recordRoute,
} from './readingRoutes'
import { expandShortId, shortId } from './shortId'

/**
 * The lowest and highest possible ids mark both ends of the range that a short id has to cover.
 */
const ZERO = '00000000-0000-0000-0000-000000000000'
const FULL = 'ffffffff-ffff-ffff-ffff-ffffffffffff'
const LOCAL = 'local-0b5c1d9e-3f0a-4b1c-8d2e-5f6a7b8c9d0e'

describe('short ids', () => {
  it.each([
    [ZERO, '0'.repeat(22)],
    [FULL, '7n42DGM5Tflk9n8mt7Fhc7'],
  ])('stand for %s', (id, short) => {
    // Upper case goes in and lower case comes back, so the spelling of an id doesn't matter.
    expect(shortId(id.toUpperCase())).toBe(short)
    expect(expandShortId(short)).toBe(id)
  })

  it('name nothing beyond the ids that there are', () => {
    // The first value is one above the short form of the highest id: it ends in 8 instead of 7.
    // The others are far too large, too short, empty or missing.
    const tooLarge = ['7n42DGM5Tflk9n8mt7Fhc8', 'z'.repeat(22), '12', '', null]
    expect(tooLarge.map(expandShortId)).toEqual([null, null, null, null, null])
    // An id of the device has no short form and passes through unchanged.
    expect(shortId(LOCAL)).toBe(LOCAL)
  })
})

const NO_LIST = { collectionId: null, recursive: false, sort: null, tag: null, query: '' }

/** The names under which the router knows the addresses. */
const ROUTES: [name: string, pattern: RegExp][] = [
  ['record', /^\/r\/(?<rid>[^/]+)$/],
  ['collectionRead', /^\/c\/(?<cid>[^/]+)\/(?<n>[^/]+)$/],
  ['allRead', /^\/all\/(?<n>[^/]+)$/],
  ['uncatRead', /^\/u\/(?<n>[^/]+)$/],
]

/**
 * Finds the first pattern that fits the path and hands its named groups on as parameters. A path
 * that fits none becomes the main route, with no parameters and just its query.
 */
function specOf({ path, query = {} }: { path: string; query?: Record<string, string> }) {
  const [name, pattern] = ROUTES.find(([, candidate]) => candidate.test(path)) ?? ['main', /^/]
  return readingSpecFromRoute({ name, params: { ...pattern.exec(path)?.groups }, query })
}

it.each([
  [recordRoute(FULL, { path: 'h2e2' }), { recordId: FULL, path: 'h2e2', spec: null }],
  [recordRoute(LOCAL), { recordId: LOCAL, spec: null }],
  [
    collectionReadRoute(FULL, 4, true, 'title_asc', ZERO),
    {
      recordId: ZERO,
      spec: {
        source: 'collection',
        collectionId: FULL,
        recursive: true,
        index: 4,
        sort: 'title_asc',
      },
    },
  ],
  [
    collectionReadRoute(LOCAL, -1),
    { recordId: null, spec: { ...NO_LIST, source: 'collection', collectionId: LOCAL, index: 0 } },
  ],
  [
    listReadRoute('all', 20, 'hu', 'title_desc', 'cup'),
    { spec: { source: 'all', index: 20, query: 'hu', sort: 'title_desc', tag: 'cup' } },
  ],
  [listReadRoute('uncategorized', 0), { spec: { ...NO_LIST, source: 'uncategorized', index: 0 } }],
  [{ path: '/c/unknown/1' }, { recordId: null, spec: null }],
  [{ path: '/all/0' }, { spec: { source: 'all', index: 0 } }],
  [
    { path: '/', query: { ctx: 'collection', ctxId: FULL, ctxIndex: '3', recordId: ZERO } },
    { recordId: ZERO, spec: { source: 'collection', collectionId: FULL, index: 3 } },
  ],
  [{ path: '/', query: { ctx: 'all', ctxIndex: 'x' } }, { spec: { source: 'all', index: -1 } }],
])('reads back what %j asks for', (route, expected) => {
  // Fields that a row leaves out aren't compared, so the short rows check no more than they name.
  // An index of -1 is written as the first place, while an unreadable ctxIndex is read as -1.
  expect(specOf(route)).toMatchObject(expected)
})

it('names the record beside its place, since lists change', () => {
  const items = [ZERO, FULL].map((id) => ({ id, title: '', kind: 'game' }))
  const context = collectionReading({ id: FULL, title: 'Book', kind: 'folder' }, items)
  // The path counts from 1, so index 1 becomes 2. The record's own id goes along in the query,
  // because another record may stand at that place later.
  expect(readingRoute(context, 1)).toEqual({
    path: `/c/${shortId(FULL)}/2`,
    query: { rid: shortId(FULL) },
  })
})
