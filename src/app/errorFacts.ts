const STACK_LENGTH = 800

export interface ErrorFacts {
  errName?: string
  stack?: string
  /** What was thrown when it wasn't an exception. */
  errType?: string
}

/** Where an error arose, for example "/assets/main:10:5"; nothing without a file. */
export function sourceRef(file?: string, line?: number, column?: number): string | undefined {
  if (!file) return undefined
  const place = `${withoutQuery(file)}:${line ?? 0}`
  return column ? `${place}:${column}` : place
}

/** What a report says about a thrown value. A value that can't be read whole gives what it could. */
export function errorFacts(value: unknown): ErrorFacts {
  const facts: ErrorFacts = {}
  if (value === null || value === undefined) return facts
  try {
    const name = field(value, 'name')
    if (name) facts.errName = String(name)
    const stack = field(value, 'stack')
    if (stack) facts.stack = String(stack).slice(0, STACK_LENGTH)
    if (!(value instanceof Error)) {
      facts.errType = typeof value === 'object' ? classTag(value) : typeof value
    }
  } catch {
    // The facts gathered so far stand.
  }
  return facts
}

/**
 * One line for an event that was thrown or rejected in place of an exception, for example
 * "Event 'error' from HTMLScriptElement /assets/x". null for everything else.
 */
export function describeEvent(value: unknown): string | null {
  try {
    if (!(value instanceof Event)) return null
    const { target } = value
    const event = `${classTag(value)} '${value.type}'`
    return target ? `${event} from ${classTag(target)}${targetDetail(target)}` : event
  } catch {
    return null
  }
}

function targetDetail(target: EventTarget): string {
  if (classTag(target) === 'XMLHttpRequest') {
    const url = withoutQuery(String(field(target, 'responseURL') ?? ''))
    return ` status=${String(field(target, 'status'))}${url && ` url=${url}`}`
  }
  const error = field(target, 'error')
  const message = field(error, 'message')
  if (message) return ` ${String(field(error, 'name') || 'Error')}: ${String(message)}`
  const address = field(target, 'src') || field(target, 'href')
  return typeof address === 'string' ? ` ${withoutQuery(address)}` : ''
}

/** The kind of an object as the page platform names it, for example "Event". */
function classTag(value: object): string {
  return Object.prototype.toString.call(value).slice('[object '.length, -1)
}

export function withoutQuery(address: string): string {
  return address.split('?', 1)[0] ?? ''
}

/** A field of a value about which nothing is known. */
export function field(value: unknown, name: string): unknown {
  return value === null || value === undefined ? undefined : Reflect.get(Object(value), name)
}
