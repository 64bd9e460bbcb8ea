/** A reason to export nothing that the user is told in words of its own. */
export class ExportError extends Error {
  override readonly name = 'ExportError'

  constructor(
    readonly code: 'RATE_LIMITED' | 'EMPTY',
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}
