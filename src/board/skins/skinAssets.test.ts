/*
 * Checks how a skin record turns into picture addresses: which folder it leads to, how a file in
 * it is named, and which board pictures count as its own.
 */
import { expect, test } from 'vitest'
import { BOARD_ASSET_NAMES, boardSkinAssets, skinAssetUrl, skinBaseUrl } from './skinAssets'

test.each([
  ['board', null, '/skins/board/default-v1/'],
  ['piece', { name: 'default', base: '' }, '/skins/piece/default-v1/'],
  ['board', { name: 'x', base: null }, '/skins/board/x/'],
  ['piece', { name: 'x', base: '/elsewhere' }, '/elsewhere/'],
] as const)('a %s skin %o has its pictures in %s', (type, skin, base) => {
  expect(skinBaseUrl(type, skin)).toBe(base)
})

test('a picture of a skin on this device gives way to the fallback until it is ready', () => {
  expect(skinAssetUrl('/skins-local/local-abcdef/', 'board', 'png')).toBe(
    '/skins/default-v3/board.png',
  )
  // A null extension becomes webp, and the slash that the folder lacks is added.
  expect(skinAssetUrl('/skins/board/x', 'to', null)).toBe('/skins/board/x/to.webp')
})

// An empty list stays empty; only a missing one is replaced by an assumed list.
test.each([
  ['the built-in board', null, BOARD_ASSET_NAMES],
  ['a server skin without a list', { name: 'x', assets: null }, ['board']],
  ['a skin with an empty list', { name: 'x', assets: [] }, []],
])('%s provides its own pictures', (_, skin, names) => {
  expect([...boardSkinAssets(skin)]).toEqual([...names])
})
