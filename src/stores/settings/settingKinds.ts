import { readNumber } from '@/core/numbers'
import { isJsonObject } from '@/core/records/jsonValue'

/** Reads a stored value; undefined where it is of another kind. */
type Read<Value> = (stored: unknown) => Value | undefined

/** One line of a table of settings. What it begins with can also be stored and read. */
export interface Setting<Value> {
  initial: () => Value
  read: Read<Value>
}

type SettingTable = Record<string, Setting<unknown>>

/** The values of a table's settings, by their names. */
export type ValuesOf<Table extends SettingTable> = {
  [Name in keyof Table]: Table[Name] extends Setting<infer Value> ? Value : never
}

function setting<Value>(initial: Value, read: Read<Value>): Setting<Value> {
  return { initial: () => initial, read }
}

export const boolean = (initial: boolean) => setting(initial, readBoolean)

export const text = (initial: string) => setting(initial, readText)

export const number = (initial: number, isUsable = (_value: number) => true) =>
  setting(initial, (stored) => {
    const value = readFinite(stored)
    return value !== undefined && isUsable(value) ? value : undefined
  })

/** One of several texts, or of several things that are known by their `key`. */
export function oneOf<Choice extends string>(
  choices: readonly (Choice | { key: Choice })[],
  initial: NoInfer<Choice>,
): Setting<Choice> {
  const keys = choices.map((choice) => (typeof choice === 'string' ? choice : choice.key))
  return setting<Choice>(initial, (stored) => keys.find((key) => key === stored))
}

/** Null says that nobody has chosen yet. */
export function orNull<Value>(initial: Value | null, read: Read<Value>): Setting<Value | null> {
  return setting(initial, (stored) => (stored === null ? null : read(stored)))
}

export const readBoolean: Read<boolean> = (stored) =>
  typeof stored === 'boolean' ? stored : undefined

export const readText: Read<string> = (stored) => (typeof stored === 'string' ? stored : undefined)

/** Sliders and older versions have stored numbers as text. */
export const readFinite: Read<number> = (stored) => {
  const value = readNumber(stored)
  return Number.isFinite(value) ? value : undefined
}

export function initialValues<Table extends SettingTable>(table: Table): ValuesOf<Table> {
  const values = Object.entries(table).map(([name, { initial }]) => [name, initial()])
  return Object.fromEntries(values)
}

/** What was stored, and `current` where that is missing or of another kind. Names of later versions stay. */
export function readValues<Table extends SettingTable>(
  table: Table,
  stored: unknown,
  current: ValuesOf<Table>,
): ValuesOf<Table> {
  if (!isJsonObject(stored)) return current
  const readable = Object.entries(table)
    .map(([name, { read }]) => [name, read(stored[name])])
    .filter(([, value]) => value !== undefined)
  const unknown = Object.entries(stored).filter(([name]) => !(name in table))
  return { ...current, ...Object.fromEntries([...unknown, ...readable]) }
}
