/*
 * Checks in English that a notebook's default title is translated, while a title of its own, a
 * folder's title and no collection aren't.
 */
import { afterEach, expect, it } from 'vitest'
import { applyLocale } from '@/locales'
import { collectionTitle } from './collectionTitle'

afterEach(() => applyLocale('zh-CN'))

it.each([
  [{ kind: 'study', title: ' 錯題本 ' }, 'Mistake book'],
  [{ kind: 'study', title: 'Endgames' }, 'Endgames'],
  [{ kind: 'folder', title: '錯題本' }, '錯題本'],
  [null, ''],
])('shows the title of %j in English', (collection, title) => {
  applyLocale('en-US')
  expect(collectionTitle(collection)).toBe(title)
})
