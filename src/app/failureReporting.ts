/*
 * Turns failures that nobody caught into telemetry reports. Window listeners take uncaught errors,
 * rejections and failed preloads, while Vue's handler takes what components throw. Parts that
 * couldn't be loaded are reported by handleChunkLoadFailure, so the other handlers pass over them
 * where they recognise them.
 */
import type { App, ComponentPublicInstance } from 'vue'
import { Telemetry } from '@/services/telemetry'
import { handleChunkLoadFailure, isChunkLoadFailure } from './chunkLoadFailure'
import { describeEvent, errorFacts, field, sourceRef } from './errorFacts'

/** Reports whatever nobody on the page caught. */
export function installFailureReporting(): void {
  window.addEventListener('error', reportUncaughtError)
  window.addEventListener('unhandledrejection', reportUnhandledRejection)
  window.addEventListener('vite:preloadError', handleChunkLoadFailure)
}

export function installComponentFailureReporting(app: App): void {
  app.config.errorHandler = reportComponentError
}

function reportUncaughtError(event: ErrorEvent): void {
  // A picture or script that failed to load raises this event too, on its own element.
  if (event.target && event.target !== window) return
  const { error, message, filename, lineno, colno } = event
  // Empty texts fall through as well as missing ones. describeEvent comes first because it answers
  // only for events, whose own text would say little.
  const text = describeEvent(error) || message || messageOf(error) || 'unknown error'
  const source = sourceRef(filename, lineno, colno)
  Telemetry.report('fatal', 'onerror', text, { source, ...errorFacts(error) })
}

function reportUnhandledRejection(event: PromiseRejectionEvent): void {
  const { reason } = event
  // The preload handler has marked and reported this error already. Preventing the default keeps
  // the browser from logging it as unhandled.
  if (isChunkLoadFailure(reason)) return event.preventDefault()
  const text = describeEvent(reason) || textOf(reason)
  // Not every browser gives errors these two fields. Without a file name the source stays
  // undefined.
  const source = sourceRef(textField(reason, 'fileName'), numberField(reason, 'lineNumber'))
  Telemetry.report('fatal', 'unhandledrejection', text, { source, ...errorFacts(reason) })
}

/**
 * Here source is Vue's own note of where the error arose, not a file with a line as in the window
 * handlers.
 */
function reportComponentError(
  error: unknown,
  instance: ComponentPublicInstance | null,
  source: string,
): void {
  if (isChunkLoadFailure(error)) return
  // Once a handler is set, Vue leaves the error to it, so without this line the console would show
  // nothing.
  console.error(error)
  // Components written with script setup usually carry their name only in "__name", taken from the
  // file.
  const component = instance?.$options.name ?? textField(instance?.$options, '__name')
  const text = textOf(error)
  Telemetry.report('fatal', 'onerror', text, { source, component, ...errorFacts(error) })
}

const messageOf = (error: unknown) => textField(error, 'message')

/** A report must not fail itself: some objects refuse to become text. */
function textOf(value: unknown): string {
  // String() throws, for example, for an object without a prototype, which is then reported as
  // "unreadable value".
  try {
    return messageOf(value) || String(value)
  } catch {
    return 'unreadable value'
  }
}

function textField(value: unknown, name: string): string | undefined {
  const text = field(value, name)
  return typeof text === 'string' ? text : undefined
}

function numberField(value: unknown, name: string): number | undefined {
  const number = field(value, name)
  return typeof number === 'number' ? number : undefined
}
