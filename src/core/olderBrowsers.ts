/**
 * The entry page lets every browser in that knows optional chaining. Functions that came later are filled in here, for
 * the page and for each worker: import this first. The type check knows just these, by "lib" in tsconfig.json.
 */

type Matches = (item: unknown, index: number, all: unknown[]) => unknown

/** For arrays and typed arrays alike: each copy is made by the sequence itself. */
const sequenceMethods = {
  at(this: unknown[], index: number) {
    return this[fromStart(this, index)]
  },
  findLast(this: unknown[], matches: Matches) {
    return this[lastIndex(this, matches)]
  },
  findLastIndex(this: unknown[], matches: Matches) {
    return lastIndex(this, matches)
  },
  toReversed(this: unknown[]) {
    const copy = this.slice()
    copy.reverse()
    return copy
  },
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    const copy = this.slice()
    copy.sort(compare)
    return copy
  },
  with(this: unknown[], index: number, item: unknown) {
    const copy = this.slice()
    copy[fromStart(this, index)] = item
    return copy
  },
}

const arrayMethods = {
  toSpliced(this: unknown[], ...change: [start: number, deleteCount: number, ...items: unknown[]]) {
    const copy = this.slice()
    copy.splice(...change)
    return copy
  },
}

const stringMethods = {
  at(this: string, index: number) {
    return this[fromStart(this, index)]
  },
  replaceAll(this: string, found: string | RegExp, replacement: string) {
    if (typeof found !== 'string') return this.replace(found, replacement)
    const literally = found.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    return this.replace(new RegExp(literally, 'g'), replacement)
  },
}

const objectFunctions = {
  hasOwn: (value: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(value, key),
}

const cryptoFunctions = {
  randomUUID(this: Crypto) {
    const bytes = this.getRandomValues(new Uint8Array(16))
    // The version, and the standard that it belongs to.
    bytes[6] = (bytes[6] & 0x0f) | 0x40
    bytes[8] = (bytes[8] & 0x3f) | 0x80
    const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
    return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
  },
}

/** Safari on phones lacked them longest. */
const blobMethods = {
  arrayBuffer(this: Blob) {
    return new Response(this).arrayBuffer()
  },
  text(this: Blob) {
    return new Response(this).text()
  },
}

type Realm = Pick<
  typeof globalThis,
  'Array' | 'Blob' | 'Object' | 'String' | 'Uint8Array' | 'crypto'
>

export function fillInNewerFunctions(realm: Realm): void {
  fillIn(realm.Array.prototype, { ...sequenceMethods, ...arrayMethods })
  fillIn(realm.Object.getPrototypeOf(realm.Uint8Array.prototype), sequenceMethods)
  fillIn(realm.String.prototype, stringMethods)
  fillIn(realm.Object, objectFunctions)
  fillIn(realm.Blob.prototype, blobMethods)
  fillIn(realm.crypto, cryptoFunctions)
}

function fillIn(target: object, methods: object): void {
  for (const [name, value] of Object.entries(methods)) {
    if (name in target) continue
    Object.defineProperty(target, name, { value, writable: true, configurable: true })
  }
}

function fromStart(list: { length: number }, index: number): number {
  return index < 0 ? list.length + index : index
}

function lastIndex(list: unknown[], matches: Matches): number {
  let index = list.length - 1
  while (index >= 0 && !matches(list[index], index, list)) index -= 1
  return index
}

fillInNewerFunctions(globalThis)
