import { HttpError } from '../httpRequest'
import type { recordsUi } from '@/locales/messages/recordsUi'

type ErrorName = keyof typeof recordsUi.errors

export type Translate = (key: string, params?: Record<string, unknown>) => string

/** A failure of the record library. Its message can be shown as it stands. */
export class LibraryError extends Error {
  override readonly name = 'LibraryError'

  /** Without a text for the user, screens word the failure themselves. */
  constructor(
    readonly userMessage: string,
    { fallback = userMessage, ...options }: ErrorOptions & { fallback?: string } = {},
  ) {
    super(userMessage || fallback, options)
  }
}

/** What to tell the user: some failures of the library bring their words, all others have none. */
export function failureText(error: unknown, otherwise: string): string {
  return (error instanceof LibraryError && error.userMessage) || otherwise
}

/** What a proxy answers while the server behind it is away. */
const SERVER_IS_AWAY: readonly number[] = [502, 503, 504]

/** Whether the server couldn't be asked: what it would have said stays unknown. */
export function isUnanswered(error: unknown): boolean {
  let cause = error
  while (cause instanceof LibraryError) cause = cause.cause
  if (!(cause instanceof HttpError)) return false
  return cause.response === null || SERVER_IS_AWAY.includes(cause.response.status)
}

/** Stands in for the catalogue where a caller brings none. */
export const fallbackTranslate: Translate = (key, params) =>
  params ? `${key} ${JSON.stringify(params)}` : key

export function libraryError(
  name: ErrorName,
  t: Translate,
  params?: Record<string, unknown>,
): LibraryError {
  return new LibraryError(t(`recordsUi.errors.${name}`, params))
}
