import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { catalogue } from './catalogue'

const source = fileURLToPath(new URL('..', import.meta.url))
const namespaces = Object.keys(catalogue['en-US']).join('|')

/**
 * A text that begins like a key, with the sign behind it. Double quotes are left to expressions in
 * templates (`:on="settings.uiSettings"`), but for the attribute that names a key.
 */
const KEY = new RegExp(`(?:['\`]|keypath=")((?:${namespaces})(?:\\.\\w+)+)(['"\`.$])`, 'g')

/** Looks like a key, but is where the device keeps a draft. */
const STORAGE_KEY = 'feedback.draft'

it('has a text for every key that the source names', () => {
  const missing = readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file) && !file.startsWith('locales'))
    .flatMap((file) => keysIn(file).filter((key) => key !== STORAGE_KEY && !isInCatalogue(key)))
  expect(missing).toEqual([])
})

/** Of a key that is put together at run time, its fixed part counts: `gui.visibility.${name}`. */
function keysIn(file: string): string[] {
  const text = readFileSync(join(source, file), 'utf8')
  return [...text.matchAll(KEY)].map(([, key = '', next]) =>
    next === '$' ? key.slice(0, key.lastIndexOf('.')) : key,
  )
}

function isInCatalogue(key: string): boolean {
  let found: unknown = catalogue['en-US']
  for (const segment of key.split('.')) {
    if (typeof found !== 'object' || found === null) return false
    found = Reflect.get(found, segment)
  }
  return found !== undefined
}
