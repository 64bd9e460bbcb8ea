/*
 * Ties the printed banner to the version, and index 0 of the GBK table to code 0x8140.
 */
import { expect, it } from 'vitest'
import { Kestrune } from '.'

it('keeps its own text and the tables that are built on demand', () => {
  expect(String(Kestrune)).toContain(Kestrune.version)
  expect(Kestrune.GBK2UTF8Charset[0]).toBe('丂'.charCodeAt(0))
})
