import { HttpError } from '../httpRequest'
import type { recordsUi } from '@/locales/messages/recordsUi'

type ErrorName = keyof typeof recordsUi.errors

export type Translate = (key: string, params?: Record<string, unknown>) => string

/** A failure of the record library. Its message can be shown as it stands. */
export class LibraryError extends Error {
  override readonly name = 'LibraryError'
  readonly cause: unknown

  /** With "" for the user, the screen says in its own words what failed. */
  constructor(
    readonly userMessage: string,
    { fallback = userMessage, cause }: ErrorOptions & { fallback?: string } = {},
  ) {
    super(userMessage || fallback)
    this.cause = cause
  }
}

/** The text for the user: the error's own if it has one, or else `otherwise`. */
export function failureText(error: unknown, otherwise: string): string {
  return (error instanceof LibraryError && error.userMessage) || otherwise
}

/** The server says so when it has failed. With what is above, a proxy tells that the server behind it is away. */
const SERVER_HAS_FAILED = 500

/** Whether no answer came from the server. It may have done what it was asked, or not. */
export function isUnanswered(error: unknown): boolean {
  let cause = error
  while (cause instanceof LibraryError) cause = cause.cause
  if (!(cause instanceof HttpError)) return false
  const { code, response } = cause
  // A hotel's network answers every request with its login page.
  return response === null || code === 'ERR_BODY' || response.status > SERVER_HAS_FAILED
}

/** For callers without a catalogue of texts: it returns the key. */
export const fallbackTranslate: Translate = (key, params) =>
  params ? `${key} ${JSON.stringify(params)}` : key

export function libraryError(
  name: ErrorName,
  t: Translate,
  params?: Record<string, unknown>,
): LibraryError {
  return new LibraryError(t(`recordsUi.errors.${name}`, params))
}
