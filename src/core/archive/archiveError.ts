/**
 * Failures while opening or reading an archive travel as one error class with a code, which a
 * single function turns into the key of the text shown to the user.
 */
export type ArchiveErrorCode =
  | 'too-large'
  | 'too-many'
  | 'file-too-large'
  | 'split'
  | 'encrypted'
  | 'bad-archive'
  | 'web-unsupported'
  | 'offline'
  | 'empty'

export class ArchiveError extends Error {
  constructor(
    readonly code: ArchiveErrorCode,
    message: string = code,
    options?: ErrorOptions,
  ) {
    super(message, options)
    this.name = 'ArchiveError'
  }
}

/** Name of the text, under "archiveImport", that tells the user what went wrong. */
export function archiveErrorKey(error: unknown) {
  // Anything but an `ArchiveError` ends at `readFailed`, as `bad-archive` does, even a
  // `SkinPackError` coded `encrypted`.
  switch (error instanceof ArchiveError ? error.code : null) {
    case 'web-unsupported':
      return 'webUnsupported'
    case 'offline':
      return 'needNetwork'
    case 'encrypted':
    case 'split':
      return 'encryptedOrSplit'
    case 'too-large':
    case 'too-many':
    case 'file-too-large':
      return 'tooLarge'
    case 'empty':
      return 'nothingFound'
    default:
      return 'readFailed'
  }
}
