/*
 * Checks that the filled-in functions act like the built-in ones, that entry files import them
 * first, and that the sources use none of the listed newer features. The first test works in a
 * separate realm, so that deleting built-ins doesn't harm the test runner. The other two only
 * search the text of the sources, which is read once when the file loads.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { createContext, runInContext } from 'node:vm'
import { expect, test } from 'vitest'
import { fillInNewerFunctions } from './olderBrowsers'

const TAKE_AWAY = `
  for (const owner of [Array.prototype, Object.getPrototypeOf(Uint8Array.prototype)]) {
    for (const name of ['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'with']) {
      delete owner[name]
    }
  }
  delete Array.prototype.toSpliced
  delete String.prototype.at
  delete String.prototype.replaceAll
  delete Object.hasOwn
`

/**
 * The result is a JSON text, since values of another realm have other prototypes and compare
 * badly. Default sorting must differ by kind: the array gives 1, 1, 10, 3, 5, the typed array 1,
 * 1, 3, 5, 10. The items come last to show that no call changed them.
 */
const USE_EVERYTHING = `
  JSON.stringify([
    ...[[3, 1, 10, 1, 5], Uint8Array.of(3, 1, 10, 1, 5)].map((items) => [
      items.at(-2),
      items.at(9),
      items.findLast((item) => item === 10),
      items.findLastIndex((item) => item === 9),
      items.toReversed(),
      items.toSorted(),
      items.toSorted((a, b) => b - a),
      items.with(-1, 7),
      items,
    ]),
    [1, 2, 3].toSpliced(1, 1, 7, 8),
    [1, 2, 3].toSpliced(-2),
    'abc'.at(-1),
    'abc'.at(3),
    'a.b.c'.replaceAll('.', '$&-'),
    'a.b.c'.replaceAll(/[abc]/g, 'x'),
    Object.hasOwn({ a: 1 }, 'a'),
    Object.hasOwn({}, 'toString'),
  ])
`

test('fills in what an older browser lacks, to the same effect', async () => {
  const realm = createContext()
  const native: unknown = runInContext(USE_EVERYTHING, realm)
  runInContext(TAKE_AWAY, realm)
  // Without this, a deletion that failed would let the built-in functions be compared with
  // themselves.
  expect(() => runInContext(USE_EVERYTHING, realm)).toThrow()
  const random = {
    getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes),
  } as Crypto
  // "declare" creates no property, so the prototype lacks the method and gets it filled in.
  class OlderBlob {
    declare text: Blob['text']
  }
  // The realm has its own constructors; filling in those of the test would leave it unchanged.
  const builtIn = runInContext('({ Array, Object, String, Uint8Array })', realm)
  fillInNewerFunctions({ ...builtIn, Blob: OlderBlob, crypto: random })
  expect(runInContext(USE_EVERYTHING, realm)).toBe(native)
  expect(random.randomUUID()).toMatch(
    /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/,
  )
  expect(await OlderBlob.prototype.text.call(new Blob(['炮二平五']))).toBe('炮二平五')
})

/**
 * This is the src folder, and the names found are relative to it.
 */
const folder = join(import.meta.dirname, '..')
const sources = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter((name) => /\.(?:ts|vue|css)$/.test(name) && !/\.(?:test|d)\.ts$/.test(name))
  .map((name) => ({ name, text: readFileSync(join(folder, name), 'utf8') }))

test('each page and each worker begins with them', () => {
  const starts = sources.filter(({ name }) => /\bmain\.ts$|\.worker\.ts$|offlineWorker/.test(name))
  const without = starts.filter(({ text }) => !text.startsWith("import '@/core/olderBrowsers'\n"))
  // If the pattern matched hardly any files, the next check would pass without having looked at
  // anything.
  expect(starts.length).toBeGreaterThan(5)
  expect(without.map(({ name }) => name)).toEqual([])
})

/** What the type check lets pass. */
const NEWER_CODE = [
  // Safari breaks off at a pattern that looks behind, up to 16.3.
  /\(\?<[=!]/,
  /\bAbortSignal\.|\.throwIfAborted\(|\bsignal\.reason\b/,
  /\bstructuredClone\(|\bURL\.(?:canParse|parse)\(|\bResponse\.json\(/,
  /\.(?:showModal|requestSubmit|checkVisibility|replaceChildren)\(/,
  // Where it isn't known, "false" becomes an attribute, and means yes.
  /:inert="(?![^"]*\|\| undefined")/,
  // In styles that a script gives.
  /\b(?:aspectRatio|inset): ?[`'"]/,
]

/** What the build doesn't put into older words. It may stand behind "@supports". */
const NEWER_STYLES = [
  /:(?:has|where)\(/,
  /[\s;](?:translate|rotate|scale|aspect-ratio): /,
  /[\s;](?:inset|(?:margin|padding)-(?:block|inline)): [^;]*var\(/,
  /\d(?:[dls]v|cq)[a-z]+\b/,
  /overflow(?:-[xy])?: clip|color-mix\(/,
]

test('nothing needs a younger browser than those that are let in', () => {
  const faults = sources.flatMap(({ name, text }) => {
    // In a component everything from the first style tag on counts as styles; a script without one
    // has none.
    const styles = name.endsWith('.css') ? text : (/<style[^]*/.exec(text)?.[0] ?? '')
    const needed = styles.replace(/@supports[^{]*\{(?:[^{}]|\{[^{}]*\})*\}|\/\*[^]*?\*\//g, '')
    // Each pattern reports its first match in a file, so further ones may show up once that is
    // gone.
    return [
      ...NEWER_CODE.flatMap((newer) => newer.exec(text) ?? []),
      ...NEWER_STYLES.flatMap((newer) => newer.exec(needed) ?? []),
    ].map((fault) => `${name}: ${fault.trim()}`)
  })
  expect(faults).toEqual([])
})
