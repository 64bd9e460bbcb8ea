/*
 * Checks that a broken zip and a file of another kind are refused with different codes.
 */
import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { readSkinZip } from './readSkinZip'

/**
 * Its first 60 bytes still look like a zip, but lack the end record.
 */
const pack = zipSync({ 'board.png': strToU8('a picture'.repeat(50)) })

test.each([
  ['whose download broke off', pack.slice(0, 60), 'bad-zip'],
  ['that is something else', strToU8('a picture'.repeat(50)), 'not-zip'],
])('a file %s is refused for what it is', async (_name, bytes, code) => {
  const file = new File([bytes], 'skin.zip')
  await expect(readSkinZip(file)).rejects.toMatchObject({ code })
})
