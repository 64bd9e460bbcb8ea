/**
 * The entry page lets every browser in that knows optional chaining. The functions that the language
 * has gained since then are filled in here, for the page and for each worker: import this first.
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

const stringMethods = {
  replaceAll(this: string, found: string | RegExp, replacement: string) {
    if (typeof found !== 'string') return this.replace(found, replacement)
    const literally = found.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    return this.replace(new RegExp(literally, 'g'), replacement)
  },
}

const objectFunctions = {
  hasOwn: (value: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(value, key),
}

type Realm = Pick<typeof globalThis, 'Array' | 'Object' | 'String' | 'Uint8Array'>

export function fillInNewerFunctions(realm: Realm): void {
  fillIn(realm.Array.prototype, sequenceMethods)
  fillIn(realm.Object.getPrototypeOf(realm.Uint8Array.prototype), sequenceMethods)
  fillIn(realm.String.prototype, stringMethods)
  fillIn(realm.Object, objectFunctions)
}

function fillIn(target: object, methods: object): void {
  for (const [name, value] of Object.entries(methods)) {
    if (name in target) continue
    Object.defineProperty(target, name, { value, writable: true, configurable: true })
  }
}

function fromStart(list: unknown[], index: number): number {
  return index < 0 ? list.length + index : index
}

function lastIndex(list: unknown[], matches: Matches): number {
  let index = list.length - 1
  while (index >= 0 && !matches(list[index], index, list)) index -= 1
  return index
}

fillInNewerFunctions(globalThis)
