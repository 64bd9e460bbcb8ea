import type { Context } from 'hono'
import { readNumber } from '@/core/numbers'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { DEEPEST_OBJECT, LONGEST_TEXT } from '@/core/records/recordLimits'
import { Refusal } from './reply'

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/

const YEAR_10000 = Date.UTC(10_000, 0)

/**
 * What a request asks for, read without trust: a field of another kind than asked for refuses the
 * request, an absent one gives the value for none.
 */
export class Fields {
  constructor(private readonly values: JsonObject) {}

  static ofQuery(c: Context): Fields {
    const queries = Object.entries(c.req.queries())
    return new Fields(
      Object.fromEntries(
        queries.map(([name, texts]) => [name, texts.length === 1 ? texts[0] : texts]),
      ),
    )
  }

  static async ofBody(c: Context): Promise<Fields> {
    const text = await c.req.text()
    return new Fields(parseObject(text))
  }

  has(name: string): boolean {
    return this.values[name] !== undefined
  }

  text(name: string, longest = LONGEST_TEXT): string {
    const value = this.values[name] ?? ''
    if (typeof value !== 'string') throw new Refusal()
    if (value.length > longest) throw tooLong(name)
    return storable(value)
  }

  id(name: string): string {
    const id = this.optionalId(name)
    if (!id) throw new Refusal()
    return id
  }

  optionalId(name: string): string | null {
    const value = this.values[name] ?? ''
    if (value === '') return null
    if (!isId(value)) throw new Refusal()
    return value
  }

  /** Each id once; a single one may come without a list, as it does in a query. */
  ids(name: string, most: number): string[] {
    const ids = this.list(name, most)
    if (!ids.every(isId)) throw new Refusal()
    return [...new Set(ids)]
  }

  texts(name: string, most: number): string[] {
    return this.list(name, most).map((text) => new Fields({ [name]: text }).text(name))
  }

  objects(name: string, most: number): Fields[] {
    return this.list(name, most).map((value) => {
      if (!isJsonObject(value)) throw new Refusal()
      return new Fields(value)
    })
  }

  object(name: string): JsonObject | null {
    const value = this.values[name] ?? null
    if (value === null) return null
    if (!isJsonObject(value)) throw new Refusal()
    if (isDeeperThan(DEEPEST_OBJECT, value)) {
      throw new Refusal('fieldTooDeep', { values: { field: name } })
    }
    return value
  }

  flag(name: string): boolean {
    const value = this.values[name]
    return value === true || value === 'true' || value === '1'
  }

  /** A whole number of at least 0, cut to the largest that is allowed. */
  whole(name: string, largest: number): number | null {
    const value = this.values[name] ?? ''
    if (value === '') return null
    const number = readNumber(value)
    if (!Number.isSafeInteger(number) || number < 0) throw new Refusal()
    return Math.min(number, largest)
  }

  /** A moment as ISO text, of the years that every database knows. */
  time(name: string): Date {
    const time = Date.parse(this.text(name))
    if (!(time >= 0 && time < YEAR_10000)) throw new Refusal()
    return new Date(time)
  }

  oneOf<Choice extends string>(name: string, choices: readonly Choice[]): Choice | null {
    const value = this.values[name] ?? ''
    if (value === '') return null
    const choice = choices.find((candidate) => candidate === value)
    if (!choice) throw new Refusal()
    return choice
  }

  private list(name: string, most: number): unknown[] {
    const value = this.values[name] ?? []
    const list = Array.isArray(value) ? value : [value]
    if (list.length > most) throw tooLong(name)
    return list
  }
}

export function isId(value: unknown): value is string {
  return typeof value === 'string' && UUID.test(value)
}

/** Without what PostgreSQL can't keep in a text: zero characters and torn surrogate pairs. */
export function storable(text: string): string {
  return text.replace(/[\0\p{Surrogate}]/gu, '')
}

export function tooLong(field: string): Refusal {
  return new Refusal('fieldTooLong', { values: { field } })
}

/** Level by level, since a recursion fails on the very objects that are to be refused. */
function isDeeperThan(levels: number, object: object): boolean {
  let level = [object]
  for (let depth = 0; depth < levels; depth++) {
    level = level.flatMap((outer): unknown[] => Object.values(outer)).filter(isNested)
  }
  return level.length > 0
}

function isNested(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

/** The body of a request. None at all counts as one without fields. */
export function parseObject(text: string): JsonObject {
  if (!text) return {}
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    throw new Refusal()
  }
  if (!isJsonObject(value)) throw new Refusal()
  return value
}
