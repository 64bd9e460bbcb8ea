/*
 * Exercises the lock's failure path against the real file system.
 */
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { alone } from './alone.mjs'

it('fails where it can’t write its lock, and takes that for nobody else’s work', async () => {
  // Four hundred characters exceed the usual limit of 255 for one name.
  const impossible = join(tmpdir(), 'lock'.repeat(100))
  await expect(alone(impossible, async () => {})).rejects.toThrow('ENAMETOOLONG')
})
