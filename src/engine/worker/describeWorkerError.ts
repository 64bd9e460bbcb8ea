import { textOf } from '@/core/records/jsonValue'

/** One line for whatever a worker threw, rejected or received as an event. */
export function describeWorkerError(error: unknown): string {
  if (typeof error !== 'object' || error === null) return String(error)
  if (error instanceof Event) return describeThreadFailure(error)
  return textField(error, 'message') || String(error)
}

/** A failed worker of the engine's own gives an event, often with nothing in it. */
function describeThreadFailure(event: Event): string {
  const file = textField(event, 'filename').split('?', 1)[0]
  const place = file && ` @ ${file}:${numberOf(event, 'lineno')}:${numberOf(event, 'colno')}`
  const message = textField(event, 'message')
  if (message) return `pthread: ${message}${place}`
  return `pthread ${event.type || 'error'} event without message${describeTarget(event.target)}${place}`
}

function describeTarget(target: EventTarget | null): string {
  if (!target) return ''
  const kind = Object.prototype.toString.call(target).slice('[object '.length, -1)
  return kind === 'Worker' ? ' (pthread worker script failed to load)' : ` from ${kind}`
}

function textField(source: object, name: string): string {
  return textOf(Reflect.get(source, name))
}

function numberOf(source: object, name: string): number {
  return Number(Reflect.get(source, name)) || 0
}
