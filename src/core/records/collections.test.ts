/*
 * Checks how collections are read, laid out as a tree and joined with the records they hold. The
 * two helpers build the least that the functions ask for, and one id serves as title too, so an
 * expected path also names the collections on it. The tree cases cover both ways to use the parent
 * links: down from the roots, and down from an id that the caller names.
 */
import { describe, expect, it } from 'vitest'
import { collectionFromCblInfo } from './bookCollection'
import { normalizeCollection } from './collection'
import {
  appendCollectionItems,
  collectionDeleteFate,
  orderedCollectionRecords,
} from './collectionRecords'
import { collectionSubtreeIds, flattenCollectionTree } from './collectionTree'

const member = (id: string, created_at: string) => ({ id, created_at, collection_ids: ['c'] })
const node = (id: string, parent_id: string | null = null) => ({ id, title: id, parent_id })

describe('normalizeCollection', () => {
  it('refuses what has no id and fills in what is missing', () => {
    expect(normalizeCollection({ id: '' })).toBeNull()
    expect(normalizeCollection([])).toBeNull()
    // Only "x" stays in the list: the empty id and the number are dropped, and the rest of the
    // collection is still accepted.
    expect(normalizeCollection({ id: 'a', item_ids: ['x', '', 3] })).toMatchObject({
      title: '',
      kind: 'folder',
      parent_id: null,
      origin: null,
      item_ids: ['x'],
    })
  })

  it('keeps an origin only with a format', () => {
    const origin = { format: 'cbl', fileName: ' book.cbl ', meta: 3 }
    expect(normalizeCollection({ id: 'a', origin })?.origin).toEqual({
      format: 'cbl',
      fileName: 'book.cbl',
      meta: {},
    })
    expect(normalizeCollection({ id: 'a', origin: { fileName: 'x' } })?.origin).toBeNull()
  })
})

describe('flattenCollectionTree', () => {
  it('walks children behind their parent and shortens deep paths', () => {
    // Children stand before their parents here, so list order can't pass for tree order. D has
    // depth 3 and is shortened to its root and itself, while B at depth 1 keeps its whole path. E
    // names a parent that isn't listed and becomes a root.
    const rows = flattenCollectionTree([
      node('D', 'C'),
      node('A'),
      node('C', 'B'),
      node('B', 'A'),
      node('E', 'gone'),
    ])
    expect(rows.map((row) => row.shortPath)).toEqual(['A', 'A / B', 'A / … / C', 'A / … / D', 'E'])
    expect(rows[3]).toMatchObject({ depth: 3, path: 'A / B / C / D' })
  })

  it('leaves out collections that are each other’s parents', () => {
    // A and B both have a known parent, so neither is a root and the walk never gets to them.
    const rows = flattenCollectionTree([node('A', 'B'), node('B', 'A'), node('C')])
    expect(rows.map((row) => row.id)).toEqual(['C'])
    // Here the walk starts at A itself. It finds B, comes back to A and stops, since A was already
    // found.
    expect(collectionSubtreeIds([node('A', 'B'), node('B', 'A')], 'A')).toEqual(new Set(['A', 'B']))
  })
})

it.each([
  ['D:\\games/old.books.cbl', 'old.books'],
  ['.cbl', '.cbl'],
  ['', 'fallback'],
])('takes the title of a nameless book from the file name %j', (fileName, title) => {
  const fields = collectionFromCblInfo(
    { name: ' ', remark: 5, modifytime: '1999' },
    fileName,
    'fallback',
  )
  expect(fields).toMatchObject({ title, description: '', date: '1999' })
})

it('orders records by hand first, then by age, and adds new ones at the end', () => {
  const records = [member('late', '2024'), member('early', '2020'), member('first', '2025')]
  // "unknown" has no record and "first" stands twice, yet the result holds "first" just once. The
  // other two follow by year, 2020 before 2024.
  const collection = { id: 'c', item_ids: ['first', 'unknown', 'first'] }
  expect(orderedCollectionRecords(collection, records).map(({ id }) => id)).toEqual([
    'first',
    'early',
    'late',
  ])
  // "early" is held already and keeps its place; only "new" goes to the end.
  expect(appendCollectionItems(collection, records, ['new', 'early'])).toEqual([
    'first',
    'early',
    'late',
    'new',
  ])
})

// What counts is whether a collection is left after the deletion: without "a", "b" still holds the
// record. A record that was in none of the deleted collections gives "none", even if it is in no
// collection at all.
it.each([
  [['a', 'b', 'a'], ['a'], 'keep'],
  [['a', 'b', 'a'], ['a', 'b'], 'delete'],
  [[], ['a'], 'none'],
  [['b'], ['a'], 'none'],
])('decides the fate of a record in %j when %j go: %s', (held, deleted, fate) => {
  expect(collectionDeleteFate(held, new Set(deleted))).toBe(fate)
})
