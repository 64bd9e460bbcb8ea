/*
 * Tests the limits within which games are packed for a login: their number, their bytes together,
 * and that each has something that can be stored.
 */
import { expect, it } from 'vitest'
import { packPendingImport } from './pendingImport'

const MEGABYTE = 1024 * 1024
function files(count: number, size = 0) {
  const file = new File([new Uint8Array(size)], 'a.xqf')
  return Array.from({ length: count }, () => ({
    name: 'a.xqf',
    directories: [],
    file,
    read: async () => file,
  }))
}
const text = {
  name: '',
  directories: [],
  text: '马'.repeat(MEGABYTE),
  read: () => Promise.reject(),
}

it('keeps games over a login only as far as a browser should hold them', () => {
  expect(packPendingImport(files(2000), true)).toMatchObject({
    kind: 'entries',
    keepStructure: true,
  })
  expect(packPendingImport(files(2001), true)).toBeNull()
  // The character takes three bytes in UTF-8, so the text counts 3 MB: with 29 MB that is exactly
  // the 32 MB allowed, with 30 MB it is one too many.
  expect(packPendingImport([text, ...files(1, 29 * MEGABYTE)], true)).not.toBeNull()
  expect(packPendingImport([text, ...files(1, 30 * MEGABYTE)], true)).toBeNull()
})

it('does not keep half of what a folder of the device holds', () => {
  // It has neither a file nor a text, so the text beside it is refused too.
  const inFolder = { name: 'a.xqf', directories: ['x'], read: () => Promise.reject() }
  expect(packPendingImport([text, inFolder], true)).toBeNull()
})
