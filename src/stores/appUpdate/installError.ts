/** Why a package wasn't downloaded or installed; installers answer with such codes too. */
export class InstallError extends Error {
  override readonly name = 'InstallError'

  constructor(
    message: string,
    readonly code: 'cancelled' | 'download_page',
  ) {
    super(message)
  }
}

export function installErrorCode(error: unknown): string {
  const hasCode = typeof error === 'object' && error !== null && 'code' in error
  return hasCode && typeof error.code === 'string' ? error.code || 'error' : 'error'
}
